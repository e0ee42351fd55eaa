import type { Day } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import type { Workout } from '#core/contract/records/workout-records.ts'

/** The ways out of Today. One that is absent is not offered. */
export interface TodayScreenProps {
  /** Where rides are possible. */
  readonly onRide?: ((workout: Workout, scheduledWorkoutId?: EntityId) => void) | undefined
  readonly onOpenCalendar?: ((day?: Day) => void) | undefined
  readonly onChangeWeek?: (() => void) | undefined
  readonly onOpenDevices?: (() => void) | undefined
  readonly onCustomize?: ((workout: WorkoutSummary) => void) | undefined
  readonly onOpenWorkouts?: (() => void) | undefined
  readonly onOpenPlans?: ((planId?: EntityId) => void) | undefined
  readonly onOpenYou?: (() => void) | undefined
  readonly onOpenYourWeek?: (() => void) | undefined
}
