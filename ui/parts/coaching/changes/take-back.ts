import type { Day } from '#core/base/days.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'
import type { UndoResult } from '#core/contract/records/schedule-views.ts'
import type { BendsStore } from '#platform/schedule/bends-store.ts'

/** Undoes what the rider agreed to: a missed ride that took the place of another gives that one back too. */
export async function takeBack(
  bends: Pick<BendsStore, 'undo' | 'undoGroup'>,
  { id, rule, groupId }: PlanChange,
  toDate?: Day,
): Promise<UndoResult> {
  const isMakeUp = rule === 'L2' && groupId !== undefined
  if (isMakeUp && !toDate) return bends.undoGroup(groupId)
  const result = await bends.undo(id, toDate ? { toDate } : undefined)
  if (isMakeUp && result.ok) await bends.undoGroup(groupId)
  return result
}
