import type { SimilarRequest, SimilarWorkouts, WorkoutSummary } from '#core/contract/records/library-views.ts'
import { similarWorkouts, swapWindow } from '#core/training/workouts/swap-candidates.ts'
import { groupedFamilyIds, type WorkoutStore } from './workout-store.ts'

const enough = 4

/** A few workouts of the library to ride in place of one. */
export async function findSimilarWorkouts(
  store: WorkoutStore,
  { workoutId, ...choice }: SimilarRequest,
): Promise<SimilarWorkouts> {
  const workout = await store.get(workoutId)
  if (!workout) throw new Error('It is no longer in your library.')
  if (workout.test) return { items: [], widened: false }

  const search = async (widened: boolean) => {
    const found = await store.candidates(swapWindow(workout, choice, widened), workout.id)
    const ranked = similarWorkouts(onePerFamily(found, workout), workout, choice, { widened })
    const ofFamilies = await store.lengths(ranked.flatMap(({ familyId }) => familyId ?? []))
    return ranked.map((item) => {
      const ofFamily = ofFamilies.get(item.familyId ?? '')
      return ofFamily ? { ...item, lengths: ofFamily } : item
    })
  }
  const near = await search(false)
  return near.length >= enough
    ? { items: near, widened: false }
    : { items: await search(true), widened: true }
}

/** Variants of one length are one choice, and a variant of the workout itself is none. */
function onePerFamily(candidates: readonly WorkoutSummary[], workout: WorkoutSummary): WorkoutSummary[] {
  const seen = new Set([workout.familyId])
  return candidates.filter(({ familyId }) => {
    if (!familyId || !groupedFamilyIds.includes(familyId)) return true
    if (seen.has(familyId)) return false
    seen.add(familyId)
    return true
  })
}
