import { type Instant, localDateOf } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { Ride, RideWithSamples } from '#core/contract/records/ride-records.ts'
import { completesScheduledWorkout } from '#core/training/workouts/completed-workout.ts'
import type { ScheduleRows } from '../schedule/schedule-store.ts'

/** Keeps the calendar in step with the rides that were ridden. */
export interface RidePlanLink {
  /** The ride with the planned workout that it did, before it is stored. */
  prepare(ride: RideWithSamples): Promise<RideWithSamples>
  /** Marks that workout done. Never fails: the ride is stored by now. */
  complete(ride: Ride): Promise<void>
  /** Gives the planned day of a deleted ride back. */
  release(rideId: EntityId, scheduledWorkoutId?: EntityId): Promise<void>
  /** Gives one planned day back, whose ride did another. */
  releaseRow(id: EntityId): Promise<void>
}

interface RidePlanLinkOptions {
  readonly rows: ScheduleRows
  readonly now: () => Instant
  readonly onError: (error: unknown) => void
}

export function createRidePlanLink({ rows, now, onError }: RidePlanLinkOptions): RidePlanLink {
  return {
    async prepare(ride) {
      const { scheduledWorkoutId, ...rest } = ride
      if (scheduledWorkoutId) return (await rows.get(scheduledWorkoutId)) ? ride : rest
      if (!ride.workoutId) return ride
      // a ride that is saved again has done its workout already
      const done = (await rows.rowsDoneBy(ride.id)).find(({ status }) => status === 'done')
      const planned = done ?? (await rows.plannedOn(localDateOf(ride.startedAt), ride.workoutId))
      return planned ? { ...ride, scheduledWorkoutId: planned.id } : ride
    },
    async complete(ride) {
      const { id: rideId, scheduledWorkoutId } = ride
      if (!scheduledWorkoutId || !completesScheduledWorkout(ride)) return
      try {
        const row = await rows.get(scheduledWorkoutId)
        const isOfAnotherRide = row?.status === 'done' && row.rideId !== rideId
        if (!row || isOfAnotherRide) return
        const done = { status: 'done', rideId, date: localDateOf(ride.startedAt) } as const
        await rows.update(scheduledWorkoutId, done, now())
      } catch (error) {
        onError(error)
      }
    },
    release: (rideId, scheduledWorkoutId) => rows.releaseRide(rideId, now(), scheduledWorkoutId),
    releaseRow: (id) => rows.releaseRow(id, now()),
  }
}
