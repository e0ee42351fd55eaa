import { dayMs, type Instant } from '../../base/days.ts'
import type { EvidenceRide } from '../../contract/records/ride-views.ts'

/** Whether the power of some rides can be trusted. Only a failed check stands in the way of a change. */
export type CalibrationVerdict =
  | { readonly state: 'not_needed' | 'ok' | 'unknown' | 'cannot' }
  | {
      readonly state: 'failed'
      /** The rides were measured by more than one trainer or power meter. */
      readonly changedSource?: true
      readonly lastCalibratedAt?: Instant
    }

const calibratedForDays = 30

export function powerCalibrationCheck(
  rides: readonly Pick<EvidenceRide, 'startedAt' | 'power'>[],
): CalibrationVerdict {
  const known = rides.flatMap(({ startedAt, power }) => (power ? [{ startedAt, ...power }] : []))
  const calibratedAt = known.flatMap((ride) => ride.calibratedAt ?? [])
  const last = calibratedAt.sort().at(-1)
  const failed = { state: 'failed' as const, ...(last ? { lastCalibratedAt: last } : {}) }
  if (known.length === 0) return { state: 'unknown' }
  if (new Set(known.map(({ sourceKey }) => sourceKey)).size > 1) return { ...failed, changedSource: true }
  if (!last && !known.some(({ canCalibrate }) => canCalibrate)) return { state: 'cannot' }
  return known.every(isFreshlyCalibrated) ? { state: 'ok' } : failed
}

function isFreshlyCalibrated(ride: {
  readonly startedAt: Instant
  readonly calibratedAt?: Instant
}): boolean {
  if (!ride.calibratedAt) return false
  return Date.parse(ride.startedAt) - Date.parse(ride.calibratedAt) <= calibratedForDays * dayMs
}
