import { compareText } from '#core/base/compare-text.ts'
import { addDays, type Day, type Instant, mondayOf } from '#core/base/days.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'

export interface StandingChange {
  readonly change: PlanChange
  /** Its day has passed while the rider was away. */
  readonly isPast: boolean
}

/**
 * A change that was made without asking and that the rider has not seen before this visit: the next
 * of the week, else the last of the days gone by.
 */
export function standingChange(
  made: readonly PlanChange[],
  today: Day,
  visitBegan: Instant,
): StandingChange | undefined {
  const fresh = made
    .filter(
      ({ how, undoneAt, seenAt }) => how === 'standing' && !undoneAt && (!seenAt || seenAt >= visitBegan),
    )
    .toSorted((a, b) => compareText(a.date, b.date))
  const sunday = addDays(mondayOf(today), 6)
  const ahead = fresh.find(
    ({ kind, scheduledId, date }) =>
      (date > today && date <= sunday) || (kind === 'range' && scheduledId === undefined),
  )
  const change = ahead ?? fresh.findLast(({ date }) => date < today)
  return change && { change, isPast: !ahead }
}
