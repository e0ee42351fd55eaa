import type { Ride } from '../../contract/records/ride-records.ts'
import { plannedSecondsOf } from './workout-targets.ts'

const completingShare = 0.8

/** Whether a ride counts as having done the workout that the calendar held for it. */
export function completesScheduledWorkout(
  ride: Pick<Ride, 'test' | 'plannedSeconds' | 'steps' | 'metrics'>,
): boolean {
  if (ride.test?.result) return true
  const plannedSeconds = ride.plannedSeconds ?? plannedSecondsOf(ride.steps ?? [])
  return !(plannedSeconds > 0) || ride.metrics.durationSeconds >= completingShare * plannedSeconds
}
