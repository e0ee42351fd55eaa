import { addDays, type Day } from '#core/base/days.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'

/** What was changed in a week: as it is now where that is known, else as it was read with the week. */
export function changesOfWeek(
  monday: Day,
  made: readonly PlanChange[],
  read: readonly PlanChange[],
): PlanChange[] {
  const sunday = addDays(monday, 6)
  const isInWeek = ({ after, date }: PlanChange) => {
    const day = after.date ?? date
    return day >= monday && day <= sunday
  }
  const byId = new Map([...read, ...made].map((change) => [change.id, change]))
  return [...byId.values()].filter(isInWeek)
}
