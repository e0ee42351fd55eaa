import type { EntityId } from '../../base/ids.ts'
import type { PlanCategory, PlanSummary } from './plan-records.ts'
import type { Workout } from './workout-records.ts'

/** A workout as lists show it. */
export type WorkoutSummary = Omit<
  Workout,
  'source' | 'sourceKey' | 'contentHash' | 'texts' | 'createdAt' | 'updatedAt'
> & { readonly source?: Workout['source'] }

export const searchedKinds = ['tempo', 'sweetSpot', 'threshold'] as const
export type WorkoutKind = (typeof searchedKinds)[number]
export const workoutSorts = ['name', 'shortest', 'longest', 'easiest', 'hardest'] as const
export type WorkoutSort = (typeof workoutSorts)[number]

/** A zone, a kind and the tests exclude one another. */
export interface LibraryQuery {
  readonly search?: string
  readonly zone?: number
  /** True for any test. */
  readonly test?: true | 'ramp' | 'heart'
  readonly kind?: WorkoutKind
  readonly imported?: true
  readonly custom?: true
  readonly minSeconds?: number
  readonly maxSeconds?: number
  readonly sort?: WorkoutSort
  readonly offset?: number
  readonly limit?: number
}

export interface WorkoutPage {
  readonly items: readonly WorkoutSummary[]
  readonly total: number
}

/** Workouts for a day on which no plan says what to ride. */
export interface RideSuggestions {
  /** Without enough rides of the rider to go by, they were chosen by their length. */
  readonly basis: 'rides' | 'fewRides' | 'noRides'
  readonly entries: readonly SuggestedRide[]
}

export interface SuggestedRide {
  readonly workout: WorkoutSummary
  readonly reason: string
}

export const similarLengths = ['shorter', 'same', 'longer'] as const
export const similarEfforts = ['easier', 'same', 'harder'] as const

export interface SimilarRequest {
  readonly workoutId: EntityId
  readonly length: (typeof similarLengths)[number]
  readonly effort: (typeof similarEfforts)[number]
  /** Shorter ones have to fit into this, or are the library’s shortest. */
  readonly maxSeconds?: number
}

export interface SimilarWorkouts {
  readonly items: readonly WorkoutSummary[]
  /** Too few lay close to what was asked, so the search went further. */
  readonly widened: boolean
}

export interface PlanLibrary {
  readonly categories: readonly PlanCategory[]
  readonly plans: readonly PlanSummary[]
}
