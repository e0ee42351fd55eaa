import { recordOf } from '../../base/unknown-values.ts'
import type { RideSample } from '../../contract/records/ride-records.ts'
import { readings } from '../../contract/records/ride-samples.ts'

export function isRideSample(value: unknown): value is RideSample {
  const sample = recordOf(value)
  if (!sample) return false
  const { t, timestamp } = sample
  return (
    typeof t === 'number' &&
    Number.isFinite(t) &&
    t >= 0 &&
    Number.isFinite(timestamp) &&
    readings.every((reading) => sample[reading] === undefined || Number.isFinite(sample[reading]))
  )
}
