import { briefOf, plannedRideOf } from '../planned-ride.ts'
import type { PlannedChange } from '../planned-wish.ts'
import type { MissedChange } from './missed-proposal.ts'
import type { MissedSituation } from './missed-situation.ts'

/** The changes as screens tell them: what was planned on each day, and what would be ridden instead. */
export function proposedChanges(
  changes: readonly PlannedChange[],
  { log, missed }: MissedSituation,
): MissedChange[] {
  const moved = changes.find(({ change }) => change.op.op === 'move')?.wish.row
  const leftBehind = log.mode === 'tired' ? missed.at(-1)?.row : undefined
  const notRidden = [
    ...(moved ? [{ row: moved, rule: 'L2' }] : []),
    ...(leftBehind ? [{ row: leftBehind, rule: 'T1' }] : []),
  ].map(({ row, rule }): MissedChange => {
    return { date: row.date, rule, before: briefOf(plannedRideOf(row)), after: null, row }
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
  return [...notRidden, ...ahead]
}
