import { compareText } from '../../base/compare-text.ts'
import type { Instant } from '../../base/days.ts'

interface PastRide {
  readonly startedAt: Instant
  readonly outdoor?: boolean | undefined
  readonly weightedPowerWatts: number
}

const latestRides = 3

/** Whether a ramp test can give an FTP: not as long as the rider's latest rides indoors were without power. */
export function hasPowerToTest(rides: readonly PastRide[]): boolean {
  const latest = rides
    .filter(({ outdoor }) => !outdoor)
    .sort((a, b) => compareText(b.startedAt, a.startedAt))
    .slice(0, latestRides)
  return latest.length === 0 || latest.some(({ weightedPowerWatts }) => weightedPowerWatts > 0)
}
