import { addDays, type Day, daysBetween, mondayOf } from '../../base/days.ts'
import type { RideHistoryEntry } from '../../contract/records/ride-views.ts'

const yearDays = 365

/** How long the rider rode a week in the last year, from their first week in it to their last. */
export function averageWeeklyHours(
  rides: readonly Pick<RideHistoryEntry, 'localDate' | 'durationSeconds'>[],
  today: Day,
): number | undefined {
  const since = addDays(today, -yearDays)
  const lastYear = rides.filter((ride) => ride.localDate >= since)
  if (lastYear.length === 0) return undefined
  const days = lastYear.map((ride) => ride.localDate).sort()
  const weeks = daysBetween(mondayOf(days[0]!), mondayOf(days.at(-1)!)) / 7 + 1
  return lastYear.reduce((sum, ride) => sum + ride.durationSeconds, 0) / 3600 / weeks
}
