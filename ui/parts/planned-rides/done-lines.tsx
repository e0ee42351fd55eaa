import type { ReactNode } from 'react'
import { formatOnDay, formatRelativeDay, formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { rideShortWords } from '#core/words/rides.ts'

type PlannedRow = Pick<ScheduledWorkout, 'name' | 'date'>

/** Says that a planned ride stands on another day now. */
export function movedRideLine({ name }: PlannedRow, to: Day, today: Day): ReactNode {
  return (
    <>
      <em>{name}</em> moved to {formatRelativeDay(to, today)}.
    </>
  )
}

/** Says that it stands where it was before. */
export function backOnDayLine({ name, date }: PlannedRow, today: Day): ReactNode {
  return (
    <>
      <em>{name}</em> is back {formatOnDay(date, today)}.
    </>
  )
}

/** Says that it is no longer planned. */
export function offCalendarLine({ name, date }: PlannedRow, today: Day): ReactNode {
  return (
    <>
      <em>{name}</em> is off your calendar for {formatRelativeDay(date, today)}.
    </>
  )
}

export function addedRideLine({ name, date }: PlannedRow, today: Day): ReactNode {
  return (
    <>
      <em>{name}</em> is on your calendar for {formatRelativeDay(date, today)}.
    </>
  )
}

export function skippedRideLine({ name }: PlannedRow): ReactNode {
  return (
    <>
      <em>{name}</em> skipped.
    </>
  )
}

type ReplacingRide = Pick<Ride, 'workoutName' | 'metrics' | 'source'>

/** Says that a ride counts for a planned one now. */
export function replacedByRideLine(ride: ReplacingRide, row: PlannedRow, today: Day): ReactNode {
  return (
    <>
      {ride.workoutName ? <em>{ride.workoutName}</em> : `Your ${rideShortWords(ride)}`} replaced{' '}
      <em>{row.name}</em> on {formatShortDate(row.date, today)}.
    </>
  )
}

/** Says that the ride counts for itself again. */
export function backBesideRideLine(ride: ReplacingRide, row: PlannedRow, today: Day): ReactNode {
  return (
    <>
      <em>{row.name}</em> is back beside{' '}
      {ride.workoutName ? <em>{ride.workoutName}</em> : `your ${rideShortWords(ride)}`} on{' '}
      {formatShortDate(row.date, today)}.
    </>
  )
}
