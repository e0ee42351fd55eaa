import type { EntityId } from '#core/base/ids.ts'
import type { WorkoutStep, WorkoutText } from '#core/contract/records/workout-records.ts'

/** A workout of the library that comes with the application. */
export type SeedWorkout = {
  /** Family, rung and minutes, or the name of a workout that stands alone: plans find their rides by it. */
  readonly key: string
  readonly id: EntityId
  readonly name: string
  readonly description: string
  readonly steps: readonly WorkoutStep[]
  readonly texts: readonly WorkoutText[]
  readonly test?: 'ramp' | 'heart'
  readonly family?: { readonly id: EntityId; readonly rung: number }
}
