import { clamp } from '../../base/statistics.ts'
import { rideLimits } from '../../contract/records/limits.ts'
import type { RideSample } from '../../contract/records/ride-records.ts'

interface PowerShape {
  /** The mean power of equal slices of the time; null for a slice without power. */
  readonly shape: readonly (number | null)[]
  /** The seconds that the slices cover. */
  readonly seconds: number
}

export function ridePowerShape(samples: readonly RideSample[], buckets = 120): PowerShape['shape'] {
  return powerShape(
    samples,
    samples.map((sample) => sample.t),
    buckets,
  ).shape
}

/** `positions` are the seconds the samples stand at, on whatever clock the shape is drawn over. */
export function powerShape(
  samples: readonly Pick<RideSample, 'powerWatts'>[],
  positions: readonly number[],
  buckets: number,
): PowerShape {
  if (samples.length === 0) return { shape: [], seconds: 0 }
  let seconds = 0
  for (const position of positions) seconds = Math.max(seconds, position + 1)
  const count = Math.max(1, Math.floor(Math.min(buckets, seconds)))
  const sums = Array.from({ length: count }, () => ({ watts: 0, samples: 0 }))
  samples.forEach(({ powerWatts }, index) => {
    if (powerWatts === undefined) return
    const bucket = Math.floor(((positions[index] ?? 0) / seconds) * count)
    const sum = sums[clamp(bucket, 0, count - 1)]!
    sum.watts += powerWatts
    sum.samples += 1
  })
  const shape = sums.map((sum) =>
    sum.samples > 0 ? Math.min(Math.round(sum.watts / sum.samples), rideLimits.watts) : null,
  )
  return { shape, seconds }
}
