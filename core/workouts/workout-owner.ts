import type { Workout } from '../contract/records/workout-records.ts'

/** Whose workout it is: Ormelo's own, one that the rider made or changed, or one that they brought in. */
export function workoutOwnerKind(
  workout: Pick<Workout, 'ownerId' | 'basedOnId'> & { readonly source?: Workout['source'] },
): 'ormelo' | 'custom' | 'imported' {
  if (!workout.ownerId) return 'ormelo'
  return workout.source === 'custom' || workout.basedOnId ? 'custom' : 'imported'
}
