import type { RideFacts } from '#platform/ride/ride-facts.ts'
import type { RideSnapshot } from '#platform/ride/ride-snapshot.ts'
import { pagedWindow, type TimeWindow } from '../../parts/figures/index.ts'

const zoomedSeconds = 600

/** The whole workout, or a part that moves on with the rider: zoomed in, and in a ramp test, which has no end. */
export function graphWindow(
  { elapsed, total, test }: RideSnapshot,
  { plannedSeconds }: RideFacts,
  zoomed: boolean,
): TimeWindow {
  if (test?.kind === 'ramp') return pagedWindow(elapsed, zoomed ? zoomedSeconds : plannedSeconds)
  if (!zoomed || total <= zoomedSeconds) return { from: 0, to: Math.max(1, total) }
  const { from, to } = pagedWindow(elapsed, zoomedSeconds)
  const beyond = Math.max(0, to - total)
  return { from: from - beyond, to: to - beyond }
}
