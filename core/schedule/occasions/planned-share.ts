import type { EntityId } from '../../base/ids.ts'
import type { RuleEvent } from '../../contract/records/athlete-records.ts'
import type { PlanChange } from '../../contract/records/goal-records.ts'
import { latestBy } from '../../training/rides/latest-by.ts'
import type { RuleCode } from '../rules.ts'

/** Under which rule the log keeps the share that the rider chose for one ride. */
export const riderOnceRule = 'rider_once' satisfies RuleCode

/** The planned rides whose workout the rider chose: they are ridden in full. */
export function chosenRides(events: readonly RuleEvent[]): ReadonlySet<unknown> {
  const chosen = events.filter(({ inputs }) => inputs.rule === riderOnceRule && inputs.share === 1)
  return new Set(chosen.map(({ inputs }) => inputs.scheduledId))
}

/** The share of its target power at which a planned ride is to be ridden. */
export function plannedShareOf(
  scheduledId: EntityId,
  made: readonly PlanChange[],
  events: readonly RuleEvent[],
): number {
  const chosen = events.filter(
    ({ kind, inputs }) =>
      kind === 'plan.felt' && inputs.rule === riderOnceRule && inputs.scheduledId === scheduledId,
  )
  const share = latestBy(chosen, ({ at }) => at)?.inputs.share
  return Math.min(changedShareOf(scheduledId, made), typeof share === 'number' ? share : 1)
}

/** The share that the plan's own changes leave. An easier workout took the place of the one that was eased before it. */
export function changedShareOf(scheduledId: EntityId, made: readonly PlanChange[]): number {
  const standing = made.filter((change) => change.scheduledId === scheduledId && !change.undoneAt)
  const replacedAt = standing
    .filter(({ kind, after }) => kind === 'easier' && after.workoutId !== undefined)
    .map(({ madeAt }) => madeAt)
    .sort()
    .at(-1)
  const shares = standing.flatMap(({ madeAt, after }) =>
    replacedAt === undefined || madeAt > replacedAt ? (after.targetScale ?? []) : [],
  )
  return Math.min(1, ...shares)
}
