import type { ScheduledWorkout } from '../../contract/records/calendar-records.ts'
import type { Workout } from '../../contract/records/workout-records.ts'
import { catalogZoneOf } from '../../workouts/catalog-zones.ts'

export const workoutFieldNames = [
  'workoutId',
  'name',
  'description',
  'durationSeconds',
  'load',
  'effort',
  'zoneId',
] as const satisfies readonly (keyof ScheduledWorkout)[]

/** What a row of the calendar takes over from its workout. */
export function workoutFieldsOf(
  workout: Workout,
): Pick<ScheduledWorkout, (typeof workoutFieldNames)[number]> {
  return {
    workoutId: workout.id,
    name: workout.name,
    description: workout.description,
    durationSeconds: Math.round(workout.durationSeconds),
    load: Math.round(workout.load),
    effort: Math.round(workout.effort * 100),
    zoneId: catalogZoneOf(workout).id,
  }
}
