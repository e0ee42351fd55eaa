import type { Goal } from '#core/contract/records/goal-records.ts'
import { type ChangeRecord, isSameMoment } from './change-record.ts'

/** Goals set and ended. A goal that another one took the place of is told with that one. */
export function goalChanges(goals: readonly Goal[]): ChangeRecord[] {
  return goals
    .filter((goal) => goal.kind !== 'plan')
    .flatMap((goal) => {
      const replaced = goals.find((other) => isReplacedBy(other, goal))
      const set: ChangeRecord = {
        id: `${goal.id}:set`,
        at: goal.createdAt,
        kind: 'goalSet',
        goal,
        ...(replaced ? { replaced } : {}),
      }
      if (!goal.endedAt || goals.some((other) => isReplacedBy(goal, other))) return [set]
      return [set, { id: `${goal.id}:ended`, at: goal.endedAt, kind: 'goalEnded', goal }]
    })
}

function isReplacedBy(goal: Goal, other: Goal): boolean {
  return (
    other.id !== goal.id &&
    goal.endedBy === 'rider_changed' &&
    goal.endedAt !== undefined &&
    isSameMoment(goal.endedAt, other.createdAt)
  )
}
