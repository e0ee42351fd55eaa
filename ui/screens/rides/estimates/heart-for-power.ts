import { formatOnDay } from '#core/base/day-words.ts'
import { localDateOf } from '#core/base/days.ts'
import type { HeartObservation, Ride, RideHeartResponse } from '#core/contract/records/ride-records.ts'
import { unusualBands } from '#core/training/heart/heart-observation.ts'
import { minusSign } from '#core/words/numbers.ts'
import { studies } from '../../../parts/why/studies.ts'
import type { WhyModel } from '../../../parts/why/why-model.ts'

/** Says when the heart rate stood out from what is usual; nothing on most rides. */
export function heartForPowerLine(
  { observed }: RideHeartResponse,
  { response }: Pick<Ride, 'response'>,
): string | undefined {
  if (!observed?.unusual) return undefined
  const { meanResidualBpm, confidence, modelRides } = observed
  const isHigher = meanResidualBpm > 0
  const sure =
    confidence === 'low'
      ? `though Ormelo has only ${modelRides} of your rides to go on`
      : 'a bigger gap than on most of your rides'
  const line = `Your heart rate was about ${Math.abs(Math.round(meanResidualBpm))} bpm ${isHigher ? 'higher' : 'lower'} than usual for this power, ${sure}.`
  const room = response?.room
  if (!isHigher || !room || room === 'comfortable') return line
  return `${line} You said the room was ${room === 'warm' ? 'warm' : 'hot'}, and heat raises heart rate.`
}

export function heartNoneWords({ none }: RideHeartResponse): string | undefined {
  return none === 'no_response'
    ? 'Your heart rate didn’t rise and fall with your power on this ride. Check how your strap fits.'
    : undefined
}

export function heartForPowerWhy(
  ride: Pick<Ride, 'startedAt'>,
  observed: HeartObservation,
  now: number,
): WhyModel {
  const difference = Math.round(observed.meanResidualBpm)
  const sign = difference > 0 ? '+' : difference < 0 ? minusSign : ''
  return {
    about: `a number, ${formatOnDay(localDateOf(ride.startedAt), localDateOf(now))}`,
    title: 'How your heart rate compared with your usual',
    number: true,
    saw: {
      head: ['What', 'Reading'],
      rows: [
        ['Your heart rate', `${Math.round(observed.actualBpm)} bpm on average`],
        [
          'Your usual for this power',
          `${Math.round(observed.expectedBpm)} bpm, from ${observed.modelRides} of your rides in the last six weeks`,
        ],
        ['The difference', `${sign}${Math.abs(difference)} bpm`],
      ],
      working:
        'Heart rate lags behind power and creeps up over a long ride. Your usual is learned from your last six weeks, recent rides counting more, and worked out for the power you rode.',
    },
    rule: {
      says: `Your heart rate is only ever compared with your own rides. Most of your rides land within ${Math.round(observed.bandBpm)} bpm of your usual. Ormelo points a ride out when it is more than ${Math.round(observed.bandBpm * unusualBands)} bpm away.`,
      more: [
        'The comparison starts once you have five rides with heart rate and power in six weeks, three hours in all. It leaves out the first minute of each ride and any time above 105% of FTP.',
        'Outdoor rides do not count toward your usual. Tests, and rides whose strap kept losing contact, are not compared.',
      ],
      studies: [
        studies.sensorDataFitness,
        studies.cardiovascularDrift,
        studies.heartRateResponseModel,
        studies.durabilityDecoupling,
      ],
    },
    suggests:
      observed.meanResidualBpm > 0
        ? 'One ride says little on its own. Heat, a short night, a cold, hard days in a row or a slipping strap all raise heart rate. Watch your next rides.'
        : 'A cooler room or fresh legs can cause it, so it is no proof of fitness. Watch your next rides.',
    learns: 'Each ride with a strap and power updates your usual, so it changes as your fitness does.',
  }
}
