import type { Day, Instant } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { RuleEvent } from '#core/contract/records/athlete-records.ts'

export const missedReasons = ['busy', 'tired', 'ill', 'injured', 'away', 'other'] as const
export type MissedReason = (typeof missedReasons)[number]

/** Why the rider missed a planned ride, as they last said. */
export interface MissedAnswer {
  readonly scheduledWorkoutId: EntityId
  readonly date: Day
  readonly reason: MissedReason
  readonly at: Instant
}

export function missedAnswersFrom(events: readonly RuleEvent[]): MissedAnswer[] {
  const latest = new Map<EntityId, MissedAnswer>()
  for (const { kind, action, at, inputs } of events) {
    const { scheduledWorkoutId, date } = inputs
    const reason = missedReasons.find((known) => known === inputs.reason)
    if (kind !== 'plan.missed' || action !== 'answered' || !reason) continue
    if (typeof scheduledWorkoutId !== 'string' || typeof date !== 'string') continue
    const known = latest.get(scheduledWorkoutId)
    if (!known || known.at <= at) latest.set(scheduledWorkoutId, { scheduledWorkoutId, date, reason, at })
  }
  return [...latest.values()]
}
