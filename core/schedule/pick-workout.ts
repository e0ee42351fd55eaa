import type { ScheduledWorkout } from '../contract/records/calendar-records.ts'
import type { WorkoutSummary } from '../contract/records/library-views.ts'
import { hasHeartSteps } from '../training/heart/heart-step-setup.ts'
import { catalogZoneOf } from '../workouts/catalog-zones.ts'
import { sweetSpotMark } from './planned-ride.ts'
import type { RidePick } from './planned-wish.ts'

/** The workout nearest in length that a planned ride can become without the rider having to do anything. */
export function pickByLength(
  workouts: readonly WorkoutSummary[],
  row: Pick<ScheduledWorkout, 'workoutId'>,
  seconds: number,
): WorkoutSummary | undefined {
  const distance = (workout: WorkoutSummary) => Math.abs(workout.durationSeconds - seconds)
  return workouts
    .filter((workout) => canStandIn(workout) && workout.id !== row.workoutId)
    .sort((a, b) => distance(a) - distance(b))[0]
}

/** A lower zone alone makes no ride easier: its workouts may hold more work than a short hard one. */
export function isEasierThan(
  { load, effort }: Pick<WorkoutSummary, 'load' | 'effort'>,
  planned: Pick<ScheduledWorkout, 'load' | 'effort'>,
): boolean {
  // planned rides keep both as whole numbers
  const hasLessLoad = planned.load === undefined || Math.round(load) < planned.load
  return hasLessLoad && (planned.effort === undefined || Math.round(effort * 100) <= planned.effort)
}

/** The next rung of the planned workout's own family, at the same length. */
export function pickRungUp(
  workouts: readonly WorkoutSummary[],
  row: ScheduledWorkout,
): WorkoutSummary | undefined {
  const own = workouts.find(({ id }) => id === row.workoutId)
  if (!own?.familyId || own.rung === undefined) return undefined
  const { familyId, rung, durationSeconds } = own
  return workouts.find(
    (workout) =>
      workout.familyId === familyId &&
      workout.rung === rung + 1 &&
      workout.durationSeconds === durationSeconds,
  )
}

export function ridePickOf(workout: WorkoutSummary): RidePick {
  const { id, name, dominantZone, durationSeconds } = workout
  const minutes = Math.round(durationSeconds / 60)
  return { workoutId: id, name, zone: dominantZone, minutes, ...sweetSpotMark(catalogZoneOf(workout)) }
}

/** Neither a test nor a free ride, nothing the rider made, and nothing that needs a heart-rate strap. */
function canStandIn({ test, load, ownerId, steps }: WorkoutSummary): boolean {
  return !test && load > 0 && !ownerId && !hasHeartSteps(steps)
}
