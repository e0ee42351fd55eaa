import { addDays, type Day, mondayOf, weekdayOf } from '../../base/days.ts'
import type { Goal } from '../../contract/records/goal-records.ts'
import type { PlanPhase } from '../../contract/records/plan-records.ts'
import type { RideDay } from './long-ride.ts'
import { longestRideWeekdays, pickPlanForCategory, type RoutablePlan } from './plan-picking.ts'
import { dayAfter, type LastDayOf, lastDayWithoutDaysOff, type RiddenWeeks } from './ridden-weeks.ts'

export interface GoalRouteInput {
  readonly goal: Goal
  /** The first day on which the main plan may start, unless this is the rider's first week. */
  readonly earliestStart: Day
  /** Absent of a rider who has neither told nor shown them. */
  readonly hoursPerWeek?: number | undefined
  readonly rideDays: readonly RideDay[]
  readonly lead?: LeadIn | undefined
  readonly takeLead: boolean
  readonly lastPhase?: PlanPhase | undefined
  readonly firstWeek?: { readonly today: Day } | undefined
  readonly plans: readonly RoutablePlan[]
  /** The weekdays to ride a plan on; the rider's longest days unless given. */
  readonly weekdaysFor?: ((plan: RoutablePlan) => readonly number[]) | undefined
  /** Given when the rider has days off ahead. */
  readonly lastDayOf?: LastDayOf | undefined
}

/** Easy rides before the plan, for riders who are new or coming back. */
export interface LeadIn {
  readonly kind: 're_entry' | 'warm_up'
  readonly because?: 'break' | 'new' | 'inactive'
}

const weeksWithoutPlan = 8
const lastWeekdayToStart = 3

export function pickedPlan({ plans, hoursPerWeek, rideDays }: GoalRouteInput, categoryKey: string) {
  return pickPlanForCategory(plans, categoryKey, hoursPerWeek, rideDays.length)
}

export function planWeeksOf(input: GoalRouteInput, categoryKey: string): number {
  return pickedPlan(input, categoryKey).plan?.weekCount ?? weeksWithoutPlan
}

export function planWeekdays(
  { rideDays, weekdaysFor }: GoalRouteInput,
  plan: RoutablePlan | undefined,
): readonly number[] {
  if (plan && weekdaysFor) return weekdaysFor(plan)
  return longestRideWeekdays(rideDays, plan?.daysPerWeek ?? rideDays.length)
}

/** So many weeks of a category's plan, on the rider's days. */
export function stretchOf(input: GoalRouteInput, categoryKey: string, weeks: number): RiddenWeeks {
  return { weeks, weekdays: planWeekdays(input, pickedPlan(input, categoryKey).plan) }
}

/** The main plan's first day. */
export function mainPlanStart(input: GoalRouteInput, isLeadTaken: boolean): Day {
  const { firstWeek, earliestStart, lastDayOf = lastDayWithoutDaysOff } = input
  if (firstWeek) return addDays(planStartMonday(firstWeek.today), isLeadTaken ? 7 : 0)
  if (!isLeadTaken) return earliestStart
  const leadWeek = { weeks: 1, weekdays: input.rideDays.map(({ weekday }) => weekday) }
  return mondayOnOrAfter(dayAfter(earliestStart, leadWeek, lastDayOf))
}

/** A plan's rides begin today when its first week already runs. */
export function fromToday({ firstWeek }: GoalRouteInput, startDate: Day): { from?: Day } {
  return firstWeek && startDate < firstWeek.today ? { from: firstWeek.today } : {}
}

function mondayOnOrAfter(day: Day): Day {
  return mondayOf(addDays(day, 6))
}

/** From Friday on too little is left of a week to start a plan in it. */
export function planStartMonday(day: Day): Day {
  return weekdayOf(day) <= lastWeekdayToStart ? mondayOf(day) : mondayOnOrAfter(day)
}

/** Whether the rider's event comes before a plan can start. */
export function isEventBeforePlan({ kind, date }: Pick<Goal, 'kind' | 'date'>, today: Day): boolean {
  return kind === 'event' && date !== undefined && date < planStartMonday(today)
}
