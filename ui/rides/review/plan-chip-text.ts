import type { ScheduledWorkout } from '#core/contract/calendar-records.ts'
import type { Plan } from '#core/contract/plan-records.ts'
import { phasePlanName, stripVolumeEnding } from '#core/words/plan-names.ts'

/** `Base plan: Gran Fondo · Week 3 · ride 2 of 4` */
export function planChipText(
  row: Pick<ScheduledWorkout, 'weekNumber' | 'planItemId'>,
  plan: Pick<Plan, 'name' | 'phase' | 'weeks'> | undefined,
): string | undefined {
  if (!plan) return undefined
  const week = plan.weeks.find(({ items }) => items.some(({ id }) => id === row.planItemId))
  const items = week?.items.toSorted((a, b) => a.day - b.day || a.position - b.position) ?? []
  return [
    phasePlanName(stripVolumeEnding(plan.name), plan.phase),
    row.weekNumber === undefined ? undefined : `Week ${row.weekNumber}`,
    week && `ride ${items.findIndex(({ id }) => id === row.planItemId) + 1} of ${items.length}`,
  ]
    .filter(Boolean)
    .join(' · ')
}
