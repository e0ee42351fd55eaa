import type { EntityId } from '../../base/ids.ts'
import type { EvidenceRide } from '../../contract/records/ride-views.ts'
import { type BaselineRide, ridesByStart } from './ftp-efforts.ts'
import type { KeptRange } from './ftp-proposal.ts'

const minShareOfFtp = 0.85

/**
 * Tells the ramp tests that were ridden to their end from the others. One that gives far less than the rider's FTP was
 * left early, or that FTP was far too high: only they know. The next FTP that they ride with tells, whatever comes later.
 * Once they have kept theirs instead, or gone back to it, the test says nothing more.
 */
export function withTestsJudged(
  rides: readonly EvidenceRide[],
  currentWatts: number,
  keptRanges: readonly KeptRange[] = [],
): BaselineRide[] {
  const left = new Set<EntityId>()
  let later = currentWatts
  let lower = currentWatts
  for (const { id, ftpWatts, rampFtpWatts } of ridesByStart(rides).reverse()) {
    if (ftpWatts > 0 && ftpWatts !== later) {
      lower = Math.min(ftpWatts, later)
      later = ftpWatts
    }
    if (rampFtpWatts && rampFtpWatts < minShareOfFtp * lower) left.add(id)
  }
  return rides.map((ride) => {
    const { rampFtpWatts: watts, ...rest } = ride
    if (!watts || watts >= minShareOfFtp * ride.ftpWatts) return ride
    const isLeft = left.has(ride.id)
    const isRefused = keptRanges.some(
      ({ day, low, high }) => ride.localDate <= day && (isLeft || (watts >= low && watts <= high)),
    )
    if (isRefused) return rest
    return isLeft ? { ...rest, leftTestWatts: watts } : ride
  })
}
