import type { Day } from '#core/base/days.ts'
import { newId } from '#core/base/ids.ts'
import type { OccasionChange, PlanChange } from '#core/contract/records/goal-records.ts'
import type { OccasionSource } from '#core/schedule/occasions/occasion.ts'
import { occasionContext } from '#core/schedule/occasions/occasion-context.ts'
import type { BendsStore } from './bends-store.ts'

/** Makes what the rider has just asked for, as an occasion of its own. Gives what was made of it. */
export async function makeRequested(
  changes: readonly OccasionChange[],
  options: {
    readonly source: OccasionSource
    readonly today: Day
    readonly nowMs: number
    readonly bends: Pick<BendsStore, 'offer' | 'made'>
  },
): Promise<readonly PlanChange[]> {
  const { source, today, nowMs, bends } = options
  const [first] = changes
  if (!first) return []
  const { rule } = first
  const id = newId('ruleEvent', nowMs)
  await bends.offer({ id, rule, source, changes, answered: true }, occasionContext([], today))
  return bends.made.get().filter(({ groupId }) => groupId === id)
}
