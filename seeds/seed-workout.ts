import type { EntityId } from '#core/base/ids.ts'
import type { WorkoutStep, WorkoutText } from '#core/contract/workout-records.ts'

/** A workout of the library that comes with the application. */
export type SeedWorkout = {
  readonly id: EntityId
  readonly name: string
  readonly description: string
  readonly steps: readonly WorkoutStep[]
  readonly texts: readonly WorkoutText[]
  readonly test?: 'ramp' | 'heart'
  readonly family?: { readonly id: EntityId; readonly rung: number }
}
