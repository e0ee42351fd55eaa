import { formatDayMonth, shortDateParts } from '#core/base/day-words.ts'
import { type Day, daysBetween } from '#core/base/days.ts'
import type { GoalInput } from '#core/training/goals/goal-input.ts'
import type { GoalRoute } from '#core/training/goals/goal-route.ts'
import { routeStretches } from '#core/training/goals/route-stretches.ts'
import { routePlanRole } from '#core/words/goal-route.ts'
import { stripVolumeEnding } from '#core/words/plan-names.ts'

/** One stretch of the way to a goal. */
export interface PlanSegment {
  readonly key: string
  readonly isLead: boolean
  readonly name: string
  readonly categoryKey: string
  readonly label: string
  readonly startDate: Day
  readonly days: number
}

export function planSegments({ recommendation: lead, plans }: GoalRoute, goal: GoalInput): PlanSegment[] {
  const first = lead?.taken
    ? [{ ...lead, isLead: true, label: lead.kind === 're_entry' ? 'Re-entry' : 'Warm-up' }]
    : []
  const rest = routeStretches(plans).map((each) => ({
    ...each,
    isLead: false,
    label: routePlanRole(each, goal),
  }))
  return [...first, ...rest].flatMap(({ plan, isLead, label, categoryKey, startDate, endDate }) =>
    plan
      ? {
          key: `${plan.id}:${startDate}`,
          isLead,
          name: stripVolumeEnding(plan.name),
          categoryKey,
          label,
          startDate,
          days: Math.max(1, daysBetween(startDate, endDate) + 1),
        }
      : [],
  )
}

/** `5 Jan`, with its year when that is another one. */
export function timelineDate(day: Day, today: Day): string {
  const date = formatDayMonth(day)
  return shortDateParts(day, today).year ? `${date} ${day.slice(2, 4)}` : date
}
