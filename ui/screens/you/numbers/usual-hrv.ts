import type { Day } from '#core/base/days.ts'
import { wellnessReadingsOn } from '#core/nights/night-readings.ts'
import type { TrackerNights } from '#core/nights/tracker-readings.ts'
import type { RideRating } from '#core/schedule/ride-match.ts'

interface UsualHrv {
  readonly ms: number
  /** The latest night that it was read from. */
  readonly day: Day
}

/** The rider's usual HRV, as the tracker that leads their latest night reads it. */
export function usualHrv(
  trackers: readonly TrackerNights[],
  ratedRides: readonly RideRating[] = [],
): UsualHrv | undefined {
  const day = trackers
    .flatMap(({ nights }) => nights.filter(({ hrvMs, wrong }) => hrvMs !== undefined && !wrong))
    .reduce<Day | undefined>(
      (latest, night) => (latest && latest > night.day ? latest : night.day),
      undefined,
    )
  if (!day) return undefined
  const { read, lead, trackers: readings } = wellnessReadingsOn(trackers, day, ratedRides).measures.hrv
  if (!read) return undefined
  const counted = readings
    .filter(({ state, usual }) => state === 'counted' && usual !== undefined)
    .sort((a, b) => b.nights - a.nights)
  const usual = (counted.find(({ tracker }) => tracker === lead) ?? counted[0])?.usual
  return usual === undefined ? undefined : { ms: Math.round(usual), day }
}
