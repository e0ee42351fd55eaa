import type { ReactNode } from 'react'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { rideShortWords } from '#core/words/rides.ts'

/** What to say about a planned ride whose day is over, given the rides that can stand in for it. */
export function pastDayWords([ride, ...others]: readonly Ride[], settled: boolean): ReactNode {
  if (others.length > 0) return 'You rode something else that day, so nothing is owed.'
  if (ride) {
    const name = ride.workoutName ? <em>{ride.workoutName}</em> : rideShortWords(ride)
    return <>You rode {name} that day, so nothing is owed.</>
  }
  return settled ? 'This day has passed.' : 'This day has passed. To ride it now, move it to today.'
}
