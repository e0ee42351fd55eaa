import { formatOnDay } from '#core/base/day-words.ts'
import { localDateOf } from '#core/base/days.ts'
import type { Ride, RideLoadEstimate } from '#core/contract/records/ride-records.ts'
import { formatClock } from '#core/words/durations.ts'
import { importSourceNames } from '#core/words/import-sources.ts'
import { studyByDoi } from '../../../parts/why/study-by-doi.ts'
import type { WhyModel } from '../../../parts/why/why-model.ts'

type NumberSource = NonNullable<RideLoadEstimate['maxHeartRateFrom']>
type Row = readonly [what: string, reading: string]

const sourceWords: Readonly<Partial<Record<NumberSource, string>>> = {
  rider: ', set by you',
  nights: ', from your nights',
  ramp_test: ', from your ramp test',
  provider: ', from your tracker',
  history: ', from your hardest rides that year',
  power_rides: ', from your rides with a power meter and a strap',
}

/** How the load of a ride without power was worked out. */
export function loadEstimateWhy(
  ride: Ride,
  estimate: RideLoadEstimate,
  suggests: WhyModel['suggests'],
  now: number,
): WhyModel {
  return {
    title: `The load of your ride ${formatOnDay(localDateOf(ride.startedAt), localDateOf(now))}`,
    number: true,
    saw: { head: ['What', 'Reading'], rows: loadEstimateRows(ride, estimate) },
    rule: estimate.from === 'speed' ? speedRule : heartRateRule,
    suggests,
  }
}

function loadEstimateRows(ride: Ride, estimate: RideLoadEstimate): readonly Row[] {
  const duration = formatClock(ride.metrics.durationSeconds)
  if (estimate.from === 'speed') {
    const app = importSourceNames.get(ride.source)
    return [
      [
        app ? `Your ${app} file` : 'Your file',
        `Your speed and height every second, for ${duration} of riding`,
      ],
      ...row('Your weight', estimate.riderKg, (kg) => `${Math.round(kg)} kg, set by you`),
      ['Your kit', '2 kg: clothes, shoes, helmet and bottles, a typical amount'],
      ['Your bike', '9 kg, a typical road bike'],
      ['Your FTP then', `${Math.round(ride.ftpWatts)} W`],
    ]
  }
  const { avgHeartRateBpm: average } = ride.metrics
  const bpmFrom = (source: NumberSource | undefined) => (bpm: number) =>
    `${Math.round(bpm)} bpm${numberSourceWords(source)}`
  return [
    [
      'Your heart rate',
      `Every second, for ${duration}${average === undefined ? '' : `, an average of ${Math.round(average)} bpm`}`,
    ],
    ...row('Your resting heart rate', estimate.restingHeartRateBpm, bpmFrom(estimate.restingHeartRateFrom)),
    ...row('Your max heart rate', estimate.maxHeartRateBpm, bpmFrom(estimate.maxHeartRateFrom)),
    ...row('Your threshold heart rate', estimate.thresholdHeartRateBpm, (bpm) =>
      estimate.thresholdHeartRateFrom === 'power_rides'
        ? `${Math.round(bpm)} bpm, the heart rate that matched your FTP on ${powerRidesWords(estimate)}`
        : bpmFrom(estimate.thresholdHeartRateFrom)(bpm),
    ),
  ]
}

/** Where a number about the rider came from, to stand after it. */
function numberSourceWords(source: NumberSource | undefined): string {
  return (source && sourceWords[source]) ?? ''
}

const speedRule: NonNullable<WhyModel['rule']> = {
  says: 'Ormelo works out your power from your speed, the climbing and your weight, and allows for accelerating, air and tyres. Wind and braking are not in the file: windy rides come out low, and rides in a group high.',
  more: 'In a check of seven outdoor rides with a power meter, the estimate from speed was lower on six, usually by about 20%. The range shown allows for that.',
  studies: [
    studyByDoi(
      'Martin et al., 1998',
      'Validation of a mathematical model for road cycling power',
      'Journal of Applied Biomechanics',
      '10.1123/jab.14.3.276',
    ),
  ],
}
const heartRateRule: NonNullable<WhyModel['rule']> = {
  says: 'Ormelo works out the load from the time you spent at each heart rate. Minutes near your maximum count much more than minutes near resting, and an hour at your threshold heart rate counts as an hour at FTP.',
  more: 'In a check of 192 rides with power and heart rate, the estimate was within a third of the load from power on four rides in five, more often low than high. The range shown allows for that.',
  studies: [
    studyByDoi(
      'Morton et al., 1990',
      'Modeling human performance in running',
      'Journal of Applied Physiology',
      '10.1152/jappl.1990.69.3.1171',
    ),
  ],
}

function powerRidesWords({ thresholdHeartRateRides: rides }: RideLoadEstimate): string {
  const kind = 'rides with a power meter and a strap'
  return rides === undefined ? `your ${kind}` : `${rides} ${kind}`
}

function row(what: string, value: number | undefined, words: (value: number) => string): readonly Row[] {
  return value === undefined ? [] : [[what, words(value)]]
}
