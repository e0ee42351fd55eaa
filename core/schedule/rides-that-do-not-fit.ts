import { weekdayOf } from '../base/days.ts'
import { groupBy } from '../base/group-by.ts'
import type { WeekSlot } from '../contract/records/athlete-records.ts'
import type { ScheduledWorkout } from '../contract/records/calendar-records.ts'
import { fitsWeekSlot, weekSlotsByDay } from './usual-week.ts'

/** A weekday whose planned rides do not all fit the time that the rider has. */
export interface DayFitLine {
  readonly weekday: number
  readonly longestSeconds: number
  readonly slotMinutes: number
  readonly over: number
  readonly total: number
}

export function findRidesThatDoNotFit(
  rows: readonly Pick<ScheduledWorkout, 'date' | 'activity' | 'durationSeconds'>[],
  slots: readonly WeekSlot[],
): DayFitLine[] {
  const rides = rows.flatMap(({ date, activity, durationSeconds }) =>
    activity === 'cycling' && durationSeconds !== undefined ? { date, durationSeconds } : [],
  )
  const byDay = groupBy(rides, ({ date }) => weekdayOf(date))
  return weekSlotsByDay(slots).flatMap((slot, weekday) => {
    const seconds = (byDay.get(weekday) ?? []).map((ride) => ride.durationSeconds)
    const over = seconds.filter((length) => !fitsWeekSlot(length, slot).fits).length
    if (over === 0 || slot?.minutes === undefined) return []
    return {
      weekday,
      longestSeconds: Math.max(...seconds),
      slotMinutes: slot.minutes,
      over,
      total: seconds.length,
    }
  })
}
