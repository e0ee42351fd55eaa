import type { Day } from '../base/days.ts'
import type { CalendarWeekDay } from '../contract/records/schedule-views.ts'

/** Whether a ride can go there: the day is to come, is none of days off and holds no other ride. */
export function isFreeDay(days: readonly CalendarWeekDay[], date: Day, today: Day): boolean {
  const day = days.find((each) => each.date === date)
  return (
    day !== undefined &&
    date >= today &&
    !day.planBreak &&
    day.rides.length === 0 &&
    !day.planned.some(({ status }) => status === 'planned')
  )
}
