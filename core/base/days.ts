/** A calendar day as text, `2026-10-07`. Fixed width, so days compare and sort as text. */
export type Day = string
/** A UTC moment as text with milliseconds, `2026-10-07T10:00:00.000Z`. Sorts as text too. */
export type Instant = string

export const dayMs = 86_400_000
/** No calendar here goes beyond them: whoever counts on from the year 9999 comes to days that are none. */
export const firstDay: Day = '1900-01-01'
export const lastDay: Day = '2199-12-31'

/** The day's UTC midnight. Only the pattern is tested: 2026-02-30 counts on into March. */
export function parseDay(day: Day): number {
  const match = /^(\d{4})-(\d{2})-(\d{2})$/.exec(day)
  if (!match) throw new Error(`Invalid date: ${day}`)
  const date = new Date(0)
  // not Date.UTC: it moves the years 0 to 99 into the twentieth century
  date.setUTCFullYear(Number(match[1]), Number(match[2]) - 1, Number(match[3]))
  return date.getTime()
}

export function formatDay(ms: number): Day {
  const date = new Date(ms)
  return dayText(date.getUTCFullYear(), date.getUTCMonth() + 1, date.getUTCDate())
}

export function addDays(day: Day, days: number): Day {
  return formatDay(parseDay(day) + days * dayMs)
}

export function daysBetween(from: Day, to: Day): number {
  return Math.round((parseDay(to) - parseDay(from)) / dayMs)
}

/** Monday 0 to Sunday 6. */
export function weekdayOf(day: Day): number {
  return (new Date(parseDay(day)).getUTCDay() + 6) % 7
}

export function mondayOf(day: Day): Day {
  return addDays(day, -weekdayOf(day))
}

export function instantOf(ms: number): Instant {
  return new Date(ms).toISOString()
}

/** The calendar day of a moment where the rider is. */
export function localDateOf(moment: Instant | number): Day {
  const date = new Date(moment)
  return dayText(date.getFullYear(), date.getMonth() + 1, date.getDate())
}

export function todayLocalDate(nowMs: number = Date.now()): Day {
  return localDateOf(nowMs)
}

/** The moment at which a day begins where the rider is. */
export function localMidnightIso(day: Day): Instant {
  const utc = new Date(parseDay(day))
  const local = new Date(2000, 0, 1)
  local.setFullYear(utc.getUTCFullYear(), utc.getUTCMonth(), utc.getUTCDate())
  return local.toISOString()
}

/** How long until a second into the next day where the rider is. */
export function msUntilNextDay(nowMs: number): number {
  const next = new Date(nowMs)
  next.setHours(24, 0, 1, 0)
  return Math.max(1000, next.getTime() - nowMs)
}

function dayText(year: number, month: number, day: number): Day {
  return `${String(year).padStart(4, '0')}-${String(month).padStart(2, '0')}-${String(day).padStart(2, '0')}`
}
