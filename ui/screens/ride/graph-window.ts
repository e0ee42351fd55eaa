import { clamp } from '#core/base/statistics.ts'
import type { RideFacts } from '#platform/ride/ride-facts.ts'
import type { RideSnapshot } from '#platform/ride/ride-snapshot.ts'
import { pagedWindow, type TimeWindow } from '../../parts/figures/index.ts'
import { isOnRamp } from './is-on-ramp.ts'

const zoomedSeconds = 600

/** The whole workout, or a part that moves on with the rider: zoomed in, and in a ramp test, which has no end. */
export function graphWindow(
  snapshot: Pick<RideSnapshot, 'elapsed' | 'total' | 'test'>,
  { plannedSeconds }: Pick<RideFacts, 'plannedSeconds'>,
  zoomed: boolean,
): TimeWindow {
  const { elapsed, total, test } = snapshot
  const whole = Math.max(1, test?.kind === 'ramp' ? plannedSeconds : total)
  const { from, to } = pagedWindow(elapsed, zoomed ? Math.min(zoomedSeconds, whole) : whole)
  // nothing comes after the workout, but more of a ramp does
  const beyond = isOnRamp(snapshot) ? 0 : clamp(to - total, 0, from)
  return { from: from - beyond, to: to - beyond }
}
