import { present } from '#core/base/present.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Plan } from '#core/contract/records/plan-records.ts'
import type { CalendarWeek } from '#core/contract/records/schedule-views.ts'
import { planItemPosition, planNameFor, planWeekNumber } from '#core/words/plan-position.ts'
import type { PlanLine } from './detail-props.ts'

export function planLineOf(
  row: ScheduledWorkout,
  plan: Plan | undefined,
  weeks: readonly CalendarWeek[],
): PlanLine {
  const position = planItemPosition(plan, row)
  return present<PlanLine>({
    date: row.date,
    planName: row.scheduleId && planNameFor(weeks, row, plan),
    weekNumber: planWeekNumber(plan, row),
    rideIndex: position?.index,
    rideCount: position?.count,
  })
}
