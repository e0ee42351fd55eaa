import { compareText } from '#core/base/compare-text.ts'
import { addDays, type Day, type Instant, mondayOf } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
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
  rowOf: (id: EntityId | undefined) => ScheduledWorkout | undefined,
  today: Day,
  visitBegan: Instant,
): StandingChange | undefined {
  const fresh = made
    .filter(
      ({ how, undoneAt, seenAt }) => how === 'standing' && !undoneAt && (!seenAt || seenAt >= visitBegan),
    )
    .filter((change) => isStillThere(change, rowOf(change.scheduledId)))
    .toSorted((a, b) => compareText(a.date, b.date))
  const sunday = addDays(mondayOf(today), 6)
  const ahead = fresh.find(
    ({ kind, scheduledId, date }) =>
      (date > today && date <= sunday) || (kind === 'range' && scheduledId === undefined),
  )
  const change = ahead ?? fresh.findLast(({ date }) => date < today)
  return change && { change, isPast: !ahead }
}

/** The ride has not been skipped, or put on another day, since it was changed. */
function isStillThere({ date, after }: PlanChange, row: ScheduledWorkout | undefined): boolean {
  if (!row || after.status) return true
  return row.status !== 'skipped' && row.status !== 'removed' && row.date === (after.date ?? date)
}
