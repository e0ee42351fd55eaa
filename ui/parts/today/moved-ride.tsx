import type { ReactNode } from 'react'
import { formatOnDay, formatRelativeDay } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'

/** Says that a planned ride stands on another day now. */
export function movedRideLine({ name }: Pick<ScheduledWorkout, 'name'>, to: Day, today: Day): ReactNode {
  return (
    <>
      <em>{name}</em> moved to {formatRelativeDay(to, today)}.
    </>
  )
}

/** Says that it stands where it was before. */
export function backOnDayLine(
  { name, date }: Pick<ScheduledWorkout, 'name' | 'date'>,
  today: Day,
): ReactNode {
  return (
    <>
      <em>{name}</em> is back {formatOnDay(date, today)}.
    </>
  )
}

export function skippedRideLine({ name }: Pick<ScheduledWorkout, 'name'>): ReactNode {
  return (
    <>
      <em>{name}</em> skipped.
    </>
  )
}
