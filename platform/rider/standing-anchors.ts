import type { Anchor } from '#core/contract/records/goal-records.ts'
import type { EvidenceRide } from '#core/contract/records/ride-views.ts'

/**
 * The anchors without what only a deleted ride showed. A power is dated by the ride that gave it: its anchor has the
 * date of the newest ride beside it. What the rider chose themselves stands without its ride.
 */
export function standingAnchors(
  anchors: readonly Anchor[],
  rides: readonly Pick<EvidenceRide, 'id' | 'startedAt'>[],
): Anchor[] {
  const riddenAt = new Map(rides.map(({ id, startedAt }) => [id, startedAt]))
  return anchors.flatMap((anchor) => {
    if (!anchor.rideId || (anchor.kind === 'max_hr' && anchor.source !== 'history')) return anchor
    const measuredAt = riddenAt.get(anchor.rideId)
    if (!measuredAt) return []
    return anchor.kind === 'max_hr' ? anchor : { ...anchor, measuredAt }
  })
}
