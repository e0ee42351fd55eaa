import type { ScheduledWorkout } from '../../contract/records/calendar-records.ts'
import { briefOf, plannedRideOf } from '../planned-ride.ts'
import type { PlannedChange } from '../planned-wish.ts'
import type { RuleCode } from '../rules.ts'
import type { MissedChange } from './missed-proposal.ts'
import type { MissedSituation } from './missed-situation.ts'

/** The changes as screens tell them: what was planned on each day, and what would be ridden instead. */
export function proposedChanges(
  changes: readonly PlannedChange[],
  { log, missed }: MissedSituation,
): MissedChange[] {
  const moved = changes.find(({ change }) => change.op.op === 'move')?.wish.row
  const leftBehind = log.mode === 'tired' ? missed.at(-1)?.row : undefined
  const notRidden = (row: ScheduledWorkout, rule: RuleCode): MissedChange => ({
    date: row.date,
    rule,
    before: briefOf(plannedRideOf(row)),
    after: null,
    row,
  })
  const ahead = changes.flatMap(({ wish: { row, rule }, change, pick }): MissedChange[] => {
    const shared = { date: change.date, rule, before: briefOf(plannedRideOf(row)), row }
    if (change.op.op === 'move') return []
    if (change.op.op === 'scale') return [{ ...shared, targetScale: change.op.targetScale }]
    if (pick) {
      const { workoutId: _, ...after } = pick
      return [{ ...shared, after, pick }]
    }
    return moved ? [{ ...shared, after: briefOf(plannedRideOf(moved)), movedRow: moved }] : []
  })
  return [
    ...(moved ? [notRidden(moved, 'L2')] : []),
    ...(leftBehind ? [notRidden(leftBehind, 'T1')] : []),
    ...ahead,
  ]
}
