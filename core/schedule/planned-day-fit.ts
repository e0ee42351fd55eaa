import { type Day, weekdayOf } from '../base/days.ts'
import type { WeekSlot } from '../contract/records/athlete-records.ts'
import type { ScheduledWorkout } from '../contract/records/calendar-records.ts'
import { fitsWeekSlot, type SlotFit, weekSlotOf } from './usual-week.ts'

/** How a planned ride fits the time that the rider usually has that weekday. */
export interface PlannedDayFit {
  readonly fit: SlotFit
  readonly weekday: number
  readonly plannedSeconds: number
  /** The time of that day, when the rider has said or shown one. */
  readonly slotMinutes?: number | undefined
}

type RideOnDay = Pick<ScheduledWorkout, 'activity' | 'date' | 'durationSeconds'>

/** Nothing for what is not ridden and for a ride without a length. */
export function fitPlannedToDay(row: RideOnDay, slots: readonly WeekSlot[]): PlannedDayFit | undefined {
  const { activity, date, durationSeconds: plannedSeconds } = row
  if (activity !== 'cycling' || plannedSeconds === undefined) return undefined
  const weekday = weekdayOf(date)
  const fit = fitsWeekSlot(plannedSeconds, weekSlotOf(slots, weekday))
  return { fit, weekday, plannedSeconds, slotMinutes: fit.slotMinutes }
}

/** As `fitPlannedToDay`, for a ride that is still to come. */
export function upcomingDayFit(
  row: RideOnDay & Pick<ScheduledWorkout, 'status'>,
  today: Day,
  slots: readonly WeekSlot[],
): PlannedDayFit | undefined {
  return row.status === 'planned' && row.date >= today ? fitPlannedToDay(row, slots) : undefined
}
