import { addDays, type Day } from '#core/base/days.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'

/** What was changed in a week, with all that was changed together with it. */
export function changesOfWeek(
  monday: Day,
  made: readonly PlanChange[],
  read: readonly PlanChange[],
  isPaused = false,
): PlanChange[] {
  const sunday = addDays(monday, 6)
  // as it is now where that is known, else as it was read with the week
  const changes = [...new Map([...read, ...made].map((change) => [change.id, change])).values()]
  const ofWeek = changes.filter(({ date }) => date >= monday && date <= sunday)
  // the other rides of a plan that waits have no days yet
  if (isPaused) return ofWeek
  const groups = new Set(ofWeek.flatMap(({ groupId }) => groupId ?? []))
  return changes.filter((change) => ofWeek.includes(change) || (change.groupId && groups.has(change.groupId)))
}
