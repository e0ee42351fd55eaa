import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Plan } from '#core/contract/records/plan-records.ts'
import { joinFacts } from '#core/words/phrases.ts'
import { planTitleWithPhase } from '#core/words/plan-names.ts'
import { planItemPosition, planWeekNumber } from '#core/words/plan-position.ts'

/** `Base plan: Gran Fondo · Week 3 · ride 2 of 4` */
export function planChipText(
  row: Pick<ScheduledWorkout, 'weekNumber' | 'planItemId' | 'slot'>,
  plan: Pick<Plan, 'name' | 'phase' | 'weeks'> | undefined,
): string | undefined {
  if (!plan) return undefined
  const position = planItemPosition(plan, row)
  const week = planWeekNumber(plan, row)
  return joinFacts(
    planTitleWithPhase(plan.name, plan.phase),
    week !== undefined && `Week ${week}`,
    position && `ride ${position.index} of ${position.count}`,
  )
}
