import type { ScheduledWorkout } from '../contract/records/calendar-records.ts'
import type { Plan } from '../contract/records/plan-records.ts'
import type { CalendarWeek } from '../contract/records/schedule-views.ts'
import { planDaysPerWeek } from '../training/goals/plan-slots.ts'
import { planTitleWithPhase } from './plan-names.ts'

/** The plan that a ride of the calendar belongs to. A plan that has left the library is still known by its weeks. */
export function planNameFor(
  weeks: readonly Pick<CalendarWeek, 'planWeeks'>[],
  row: Pick<ScheduledWorkout, 'scheduleId'>,
  plan: Pick<Plan, 'name' | 'phase'> | undefined,
): string {
  const planWeek = weeks
    .flatMap(({ planWeeks }) => planWeeks)
    .find(({ scheduleId }) => scheduleId === row.scheduleId)
  if (planWeek) return planTitleWithPhase(planWeek.planName, planWeek.phase)
  return plan ? planTitleWithPhase(plan.name, plan.phase) : 'Your plan'
}

/** Which ride of its plan week it is, from 1. */
export function planItemPosition(
  plan: Pick<Plan, 'weeks'> | undefined,
  { planItemId }: Pick<ScheduledWorkout, 'planItemId'>,
): { readonly index: number; readonly count: number } | undefined {
  const week = planItemId && plan?.weeks.find(({ items }) => items.some(({ id }) => id === planItemId))
  if (!week) return undefined
  const items = week.items.toSorted((a, b) => a.day - b.day || a.position - b.position)
  return { index: items.findIndex(({ id }) => id === planItemId) + 1, count: items.length }
}

/** Which week of its plan it is, as the calendar counts them: the rider may have fewer than the plan was written with. */
export function planWeekNumber(
  plan: Pick<Plan, 'weeks'> | undefined,
  { slot, weekNumber }: Pick<ScheduledWorkout, 'slot' | 'weekNumber'>,
): number | undefined {
  const perWeek = planDaysPerWeek(plan?.weeks ?? [])
  return slot === undefined || perWeek === 0 ? weekNumber : Math.floor(slot / perWeek) + 1
}
