import type { Day } from '#core/base/days.ts'

/** Days from the first to the last, both included. */
export interface DayRange {
  readonly start: Day
  readonly end: Day
}

export function orderedRange(a: Day, b: Day): DayRange {
  return a <= b ? { start: a, end: b } : { start: b, end: a }
}

/** A second day completes a range of one; any other day begins anew. */
export function nextRange(range: DayRange | undefined, day: Day): DayRange {
  const isSingle = range !== undefined && range.start === range.end
  return isSingle ? orderedRange(range.start, day) : { start: day, end: day }
}

/** Where a drag begins: the end that stays put, and the range as soon as the day is pressed. */
export function pressedRange(
  range: DayRange | undefined,
  day: Day,
): { readonly anchor: Day; readonly range: DayRange } {
  if (range && range.start !== range.end) {
    if (day === range.start) return { anchor: range.end, range }
    if (day === range.end) return { anchor: range.start, range }
  }
  const next = nextRange(range, day)
  return { anchor: next.start === day ? next.end : next.start, range: next }
}
