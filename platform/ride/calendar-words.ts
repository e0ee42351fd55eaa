import type { Day } from '#core/base/days.ts'
import { shortMonthName, splitDay } from '#core/words/days.ts'
import { formatRideMinutes } from '#core/words/durations.ts'

/** `45 min`, `1 h` or `1 h 05`, from seconds. */
export function formatShortDuration(seconds: number): string {
  return formatRideMinutes(Math.round(seconds / 60))
}

/** `Jan 2026` */
export function formatShortMonthYear(day: Day): string {
  const [year, month] = splitDay(day)
  return `${shortMonthName(month)} ${year}`
}
