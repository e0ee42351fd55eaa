import { addDays, type Day, daysBetween } from '../../base/days.ts'

/** A stretch of a plan, as long as it was written. */
export interface RiddenWeeks {
  readonly weeks: number
  readonly weekdays: readonly number[]
}

/** The last day of a stretch that begins on a day. Days off on which the plan waits make it later. */
export type LastDayOf = (startDate: Day, stretch: RiddenWeeks) => Day

export const lastDayWithoutDaysOff: LastDayOf = (startDate, { weeks }) => addDays(startDate, 7 * weeks - 1)

/** What a plan may lose at its end: a single day off costs no whole week. */
const lostDays = 3

/** The day, whole weeks later, from which on the next plan may begin. */
export function dayAfter(startDate: Day, stretch: RiddenWeeks, lastDayOf: LastDayOf): Day {
  const days = daysBetween(startDate, lastDayOf(startDate, stretch)) + 1
  return addDays(startDate, 7 * Math.ceil((days - lostDays) / 7))
}

/** The latest day, whole weeks before another, from which a stretch is over by then. */
export function latestStart(before: Day, stretch: RiddenWeeks, lastDayOf: LastDayOf): Day {
  let startDate = addDays(before, -7 * stretch.weeks)
  while (dayAfter(startDate, stretch, lastDayOf) > before) startDate = addDays(startDate, -7)
  return startDate
}

/** The day itself, or whole weeks later where days off leave nothing to ride until then. */
export function firstWeekToRide(startDate: Day, stretch: RiddenWeeks, lastDayOf: LastDayOf): Day {
  let first = startDate
  while (lastDayOf(addDays(first, 7), stretch) === lastDayOf(first, stretch)) first = addDays(first, 7)
  return first
}
