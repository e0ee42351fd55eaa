import type { Day } from '#core/base/days.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'
import type { UndoResult } from '#core/contract/records/schedule-views.ts'
import { shownKind } from '#core/words/changes/change-kinds.ts'
import type { BendsStore } from '#platform/schedule/bends-store.ts'

/** `askFirst`: such changes were made without asking, and no longer are. */
type TakenBack = (Extract<UndoResult, { ok: true }> & { readonly askFirst: boolean }) | Refused
type Refused = Extract<UndoResult, { ok: false }>

/** Undoes a change of the plan. `toDate`: the ride goes to another day than it came from. */
export async function takeBack(
  bends: Pick<BendsStore, 'undo' | 'undoGroup' | 'standing'>,
  change: PlanChange,
  toDate?: Day,
): Promise<TakenBack> {
  const { id, rule, groupId } = change
  const kind = shownKind(change)
  const isStanding = () => kind !== 'other' && bends.standing.get()?.[kind] === true
  const wasStanding = isStanding()
  const result = await bends.undo(id, toDate ? { toDate } : undefined)
  if (!result.ok) return result
  // a missed ride gives back the one whose place it took
  if (rule === 'L2' && groupId !== undefined) await bends.undoGroup(groupId)
  return { ...result, askFirst: wasStanding && !isStanding() }
}
