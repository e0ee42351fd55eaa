import { addDays, type Day, mondayOf } from '../base/days.ts'
import type { WeekSlot } from '../contract/records/athlete-records.ts'
import { ridingWeekdays, weekSlotOf } from './usual-week.ts'

/** The Monday after the day; a Monday gives the following one. */
export function nextMonday(day: Day): Day {
  return addDays(mondayOf(day), 7)
}

export function startDateError(day: Day, today: Day): string | undefined {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(day)) return 'Pick a start date.'
  return day < today ? 'Pick today or a later day.' : undefined
}

const longRideOrder = { most: 2, sometimes: 1, no: 0 } as const

/** The rider's best days for so many rides a week; nothing when their week has too few. */
export function pickPlanDays(slots: readonly WeekSlot[], count: number): readonly number[] | undefined {
  const riding = ridingWeekdays(slots)
  if (count === 0 || riding.length < count) return undefined
  const room = (weekday: number) => {
    const slot = weekSlotOf(slots, weekday)
    return { long: longRideOrder[slot?.longRide ?? 'no'], minutes: slot?.minutes ?? 0 }
  }
  return riding
    .sort((a, b) => room(b).long - room(a).long || room(b).minutes - room(a).minutes || a - b)
    .slice(0, count)
    .sort((a, b) => a - b)
}

/** The days to begin with: the rider's own, else those that the plan was written for. */
export function initialPlanDays(
  slots: readonly WeekSlot[],
  planDays: readonly number[],
  count: number,
): readonly number[] {
  return pickPlanDays(slots, count) ?? planDays.slice(0, count)
}
