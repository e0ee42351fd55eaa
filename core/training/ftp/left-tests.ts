import type { Day } from '../../base/days.ts'
import type { EntityId } from '../../base/ids.ts'
import type { EvidenceRide } from '../../contract/records/ride-views.ts'
import { type BaselineRide, ridesByStart } from './ftp-efforts.ts'

const minShareOfFtp = 0.85

/**
 * Tells the ramp tests that were ridden to their end from the others. One that gives far less than the rider's FTP was
 * left early, or that FTP was far too high: only they know. The next FTP that they ride with tells, whatever comes later.
 * Once they have kept theirs instead, the test says nothing more.
 */
export function withTestsJudged(
  rides: readonly EvidenceRide[],
  currentWatts: number,
  keptRanges: readonly { readonly day: Day }[] = [],
): BaselineRide[] {
  const left = new Map<EntityId, number>()
  let later = currentWatts
  let lower = currentWatts
  for (const { id, ftpWatts, rampFtpWatts } of ridesByStart(rides).reverse()) {
    if (ftpWatts > 0 && ftpWatts !== later) {
      lower = Math.min(ftpWatts, later)
      later = ftpWatts
    }
    if (rampFtpWatts && rampFtpWatts < minShareOfFtp * lower) left.set(id, rampFtpWatts)
  }
  return rides.map((ride) => {
    const leftTestWatts = left.get(ride.id)
    if (!leftTestWatts) return ride
    const { rampFtpWatts: _, ...rest } = ride
    return keptRanges.some(({ day }) => ride.localDate <= day) ? rest : { ...rest, leftTestWatts }
  })
}
