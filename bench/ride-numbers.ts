import { rideLimits } from '#core/contract/records/limits.ts'
import { metricsWithSpikes } from '#core/training/rides/spike-free-metrics.ts'
import type { Figure } from './figure.ts'
import { riddenCheckpoint } from './ridden.ts'
import { compare } from './timing.ts'

/** The longest ride that is recorded. */
export async function rideNumbersFigure(): Promise<Figure> {
  const { samples, ftpWatts } = riddenCheckpoint({ seconds: rideLimits.samples, startedAt: 0 })
  const times = await compare(
    15,
    () => metricsWithSpikes(samples, ftpWatts, 900),
    () => {
      let sum = 0
      for (const sample of samples) sum += sample.powerWatts ?? 0
      return sum
    },
  )
  return {
    what: 'Numbers and power curve of a 24-hour ride; one sum over it',
    ...times,
    aim: { times: 60 },
  }
}
