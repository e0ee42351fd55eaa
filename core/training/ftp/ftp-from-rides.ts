import { dayMs, type Instant } from '../../base/days.ts'
import { maxOfPresent } from '../../base/statistics.ts'

/** A ride of another application: its best rolling averages. */
export interface FtpRideSummary {
  readonly startedAt: Instant
  readonly hasPower: boolean
  readonly durationSeconds: number
  readonly rampTest?: boolean
  readonly best20Watts?: number
  readonly best8Watts?: number
  readonly bestMinuteWatts?: number
}

interface FtpEstimate {
  readonly low: number
  readonly high: number
  readonly value: number
  /** The FTP that workouts are set from. */
  readonly setFrom: number
  readonly rides: number
  readonly method: 'rides.v1'
  readonly bestTwentyAt: Instant
  readonly rampTestAt?: Instant
}

/** Older rides say nothing of the rider's power today. */
export const ftpRideDays = 182
const minRides = 6
const factors = { twentyMinutes: 0.95, eightMinutes: 0.9, rampMinute: 0.75 } as const
/** A best 20 minutes further below the best 8 was never ridden hard. */
const credibleShare = 0.8
const mergeGapMs = 120_000

export function estimateFtpFromRides(
  rides: readonly FtpRideSummary[],
  nowMs: number,
): FtpEstimate | undefined {
  const counted = mergeNearRides(rides).filter((ride) => {
    const age = nowMs - Date.parse(ride.startedAt)
    return ride.hasPower && age >= 0 && age <= ftpRideDays * dayMs
  })
  if (counted.length < minRides) return undefined
  const ordinary = counted.filter((ride) => !ride.rampTest)
  const best20 = maxOfPresent(ordinary, (ride) => ride.best20Watts)
  const best20Ride = ordinary.find((ride) => ride.best20Watts === best20)
  if (!best20 || !best20Ride) return undefined
  const best8 = Math.max(best20, maxOfPresent(ordinary, (ride) => ride.best8Watts) ?? 0)
  if (best20 < credibleShare * best8) return undefined

  const rampTest = counted.findLast((ride) => ride.rampTest && (ride.bestMinuteWatts ?? 0) > 0)
  const candidates = [
    Math.floor(best20 * factors.twentyMinutes),
    Math.floor(best8 * factors.eightMinutes),
    ...(rampTest?.bestMinuteWatts ? [Math.floor(rampTest.bestMinuteWatts * factors.rampMinute)] : []),
  ]
  const low = Math.min(...candidates)
  const high = Math.max(...candidates)
  const value = (low + high) / 2
  return {
    low,
    high,
    value,
    setFrom: Math.round(value),
    rides: counted.length,
    method: 'rides.v1',
    bestTwentyAt: best20Ride.startedAt,
    ...(rampTest ? { rampTestAt: rampTest.startedAt } : {}),
  }
}

/** Several files of one ride count as one: that with power, else the longest. Oldest first. */
export function mergeNearRides(rides: readonly FtpRideSummary[]): FtpRideSummary[] {
  const merged: FtpRideSummary[] = []
  let groupStart = Number.NEGATIVE_INFINITY
  const dated = rides
    .map((ride) => ({ ride, start: Date.parse(ride.startedAt) }))
    .filter(({ start }) => !Number.isNaN(start))
    .sort((a, b) => a.start - b.start)
  for (const { ride, start } of dated) {
    const kept = merged.at(-1)
    if (kept && start - groupStart < mergeGapMs) {
      merged[merged.length - 1] = betterOf(kept, ride)
    } else {
      merged.push(ride)
      groupStart = start
    }
  }
  return merged
}

function betterOf(kept: FtpRideSummary, next: FtpRideSummary): FtpRideSummary {
  const isNextBetter =
    kept.hasPower === next.hasPower ? next.durationSeconds > kept.durationSeconds : next.hasPower
  const better = isNextBetter ? next : kept
  return kept.rampTest || next.rampTest ? { ...better, rampTest: true } : better
}
