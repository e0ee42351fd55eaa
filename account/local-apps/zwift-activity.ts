import type { LocalAppRide } from '#core/contract/records/local-app-records.ts'
import type { RideSample } from '#core/contract/records/ride-records.ts'
import { readFitRide } from '#core/workouts/ride-files/read-ride-file.ts'
import { mayBeCycling } from '#core/workouts/ride-files/ride-sport.ts'
import { summaryOf } from './ride-summary.ts'

const longestSeconds = 86_400

/** Nothing for a file that holds no ride. */
export function readZwiftActivity(bytes: Uint8Array): LocalAppRide | undefined {
  try {
    const ride = readFitRide(bytes)
    if (!mayBeCycling(ride)) return undefined
    const { startedAt, samples } = ride
    const powers = powerBySecond(samples)
    return summaryOf({ source: 'zwift', startedAt, durationSeconds: samples.length, powers })
  } catch {
    return undefined
  }
}

function powerBySecond(samples: readonly RideSample[]): readonly (number | undefined)[] {
  const first = samples[0]?.timestamp ?? 0
  const secondOf = ({ timestamp }: RideSample) => Math.round((timestamp - first) / 1000)
  const seconds = Math.max(...samples.slice(-1).map(secondOf)) + 1
  if (!(seconds >= 1 && seconds <= longestSeconds)) return samples.map(({ powerWatts }) => powerWatts)
  const powers = new Array<number | undefined>(seconds).fill(undefined)
  for (const sample of samples) powers[secondOf(sample)] = sample.powerWatts
  return powers
}
