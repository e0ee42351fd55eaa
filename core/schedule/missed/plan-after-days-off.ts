import type { Day } from '../../base/days.ts'
import type { PlanSchedule } from '../../contract/records/calendar-records.ts'
import { withDaysOff } from '../calendar/days-off.ts'
import type { PlanCalendar } from '../calendar/plan-calendar.ts'

/** How the first plan of a calendar would lie after days off that push it. */
export function planAfterDaysOff(
  calendar: PlanCalendar,
  days: { readonly start: Day; readonly end: Day },
  today: Day,
): PlanSchedule | undefined {
  const daysOff = { id: '', name: '', ...days, mode: 'shift', createdAt: '', updatedAt: '' } as const
  return withDaysOff(calendar, daysOff, today).schedules[0]
}
