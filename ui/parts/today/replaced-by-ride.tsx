import type { ReactNode } from 'react'
import { formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { rideShortWords } from '#core/words/rides.ts'

type ReplacingRide = Pick<Ride, 'workoutName' | 'metrics' | 'source'>
type ReplacedRow = Pick<ScheduledWorkout, 'name' | 'date'>

/** Says that a ride counts for a planned one now. */
export function replacedByRideLine(ride: ReplacingRide, row: ReplacedRow, today: Day): ReactNode {
  return (
    <>
      {ride.workoutName ? <em>{ride.workoutName}</em> : `Your ${rideShortWords(ride)}`} replaced{' '}
      <em>{row.name}</em> on {formatShortDate(row.date, today)}.
    </>
  )
}

/** Says that the ride counts for itself again. */
export function backBesideRideLine(ride: ReplacingRide, row: ReplacedRow, today: Day): ReactNode {
  return (
    <>
      <em>{row.name}</em> is back beside{' '}
      {ride.workoutName ? <em>{ride.workoutName}</em> : `your ${rideShortWords(ride)}`} on{' '}
      {formatShortDate(row.date, today)}.
    </>
  )
}
