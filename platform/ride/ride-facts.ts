import type { EntityId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import type { CheckpointWorkout, RideCheckpoint } from '#core/contract/records/checkpoint-records.ts'
import { hasHeartSteps } from '#core/training/heart/heart-step-setup.ts'
import { plannedSecondsOf } from '#core/training/workouts/workout-targets.ts'

/** A ride before its next second: without an id as long as nobody has pedalled. */
export type RideInProgress = Omit<RideCheckpoint, 'rideId' | 'startedAt' | 'savedAt'> &
  Partial<Pick<RideCheckpoint, 'rideId' | 'startedAt'>>

/** What stays the same for the whole ride. */
export interface RideFacts {
  readonly workoutName: string
  readonly workoutId?: EntityId
  readonly scheduledWorkoutId?: EntityId
  readonly isFirstRide: boolean
  readonly ftpWatts: number
  /** As the workout was planned: a ramp test goes on beyond it. */
  readonly plannedSeconds: number
  readonly test?: 'ramp' | 'heart'
  readonly hasHeartSteps: boolean
  /** Tests and heart-rate workouts are ridden as they are planned. */
  readonly isScalable: boolean
}

export function factsOf(ride: RideInProgress): RideFacts {
  const { workout, scheduledWorkoutId, firstRide, ftpWatts } = ride
  const isHeartWorkout = hasHeartSteps(workout.steps)
  return present<RideFacts>({
    workoutName: workout.name,
    workoutId: workout.id,
    scheduledWorkoutId,
    isFirstRide: firstRide === true,
    ftpWatts,
    plannedSeconds: plannedSecondsOf(workout.steps),
    test: workout.test?.kind ?? workout.heartTest?.kind,
    hasHeartSteps: isHeartWorkout,
    isScalable: !isTest(workout) && !isHeartWorkout,
  })
}

export function isTest({ test, heartTest }: CheckpointWorkout): boolean {
  return test !== undefined || heartTest !== undefined
}
