import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import { workoutOwnerKind } from '#core/workouts/workout-owner.ts'
import { Chip } from '../../../kit/Chip.tsx'

/** Marks a workout that did not come with Ormelo. */
export function OwnerChip({ workout }: { readonly workout: WorkoutSummary }) {
  const owner = workoutOwnerKind(workout)
  return owner === 'ormelo' ? null : <Chip tone="dashed">{owner === 'custom' ? 'Custom' : 'Imported'}</Chip>
}
