import type { Day } from '../base/days.ts'
import type { EntityId } from '../base/ids.ts'
import type { ScheduledWorkout } from '../contract/records/calendar-records.ts'
import type { ChangeKind, ChangeReason, OccasionChange } from '../contract/records/goal-records.ts'
import type { PowerZoneNumber } from '../training/zones.ts'
import type { RuleCode } from './rules.ts'

/** What a rule would do with a planned ride, before the library is asked for a workout. */
export interface PlannedWish {
  readonly row: ScheduledWorkout
  readonly rule: RuleCode
  readonly needs: readonly ChangeKind[]
  readonly reason: ChangeReason
  readonly want: RideWant
}

export type RideWant =
  /** A workout of a zone, as long as it may be. One that is to be easier may come from a lower zone. */
  | { readonly kind: 'ride'; readonly zone: number; readonly seconds: number; readonly isEasier?: true }
  /** The same workout with more time at its power. */
  | { readonly kind: 'rungUp' }
  | { readonly kind: 'scale'; readonly targetScale: number }
  | { readonly kind: 'move'; readonly toDate: Day }
  | { readonly kind: 'drop' }

/** A wish as a change that can be made, with the workout that was found for it. */
export interface PlannedChange {
  readonly wish: PlannedWish
  readonly change: OccasionChange
  readonly pick?: RidePick
}

/** A workout of the library that takes a planned ride's place. */
export interface RidePick extends RideBrief {
  readonly workoutId: EntityId
}

/** A ride as sentences speak of it. */
export interface RideBrief {
  readonly name: string
  readonly zone: PowerZoneNumber
  /** Its kind of training, which lies between tempo and threshold. */
  readonly isSweetSpot?: true
  readonly isTest?: true
  readonly minutes: number
}
