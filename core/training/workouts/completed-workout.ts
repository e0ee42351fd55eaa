import type { Ride } from '../../contract/records/ride-records.ts'
import { isCutShort } from '../rides/ridden-workout.ts'
import { plannedSecondsOf } from './workout-targets.ts'

const completingShare = 0.8
/** From here on a ride settles its day; of its own workout it then has to be half. */
export const settlingSeconds = 2700
const settlingShare = 0.5

type RiddenWorkout = Pick<Ride, 'test' | 'plannedSeconds' | 'steps' | 'metrics'>

/** Whether a ride counts as having done the workout that the calendar held for it. */
export function completesScheduledWorkout(ride: RiddenWorkout): boolean {
  if (ride.test?.result) return true
  const plannedSeconds = ride.plannedSeconds ?? plannedSecondsOf(ride.steps ?? [])
  const { durationSeconds } = ride.metrics
  const share = durationSeconds >= settlingSeconds ? settlingShare : completingShare
  return !(plannedSeconds > 0) || durationSeconds >= share * plannedSeconds
}

/** Whether a ride went through its workout: who skips to the end may leave too much out. */
export function isWholeWorkout(ride: RiddenWorkout & Pick<Ride, 'endedEarly'>): boolean {
  return !isCutShort(ride) && completesScheduledWorkout(ride)
}
