import type { ReactNode } from 'react'
import type { Day } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { CalendarBreak, ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import type { StepsByWorkout } from '#core/schedule/day-items.ts'
import type { MissedReason } from '#platform/rider/missed-ride-reasons.ts'
import type { LaneEntry, WeekDayModel } from './week-day.ts'

/** What the rider can do on a day's card. What is absent is not offered. */
export interface DayActions {
  readonly onOpenEntry?: (entry: LaneEntry) => void
  readonly onRestore?: (row: ScheduledWorkout) => void
  readonly onReplaceRide?: (row: ScheduledWorkout, ride: Ride) => void
  readonly onMissed?: (row: ScheduledWorkout, choice: 'pick' | 'skip') => void
  readonly onWhy?: (kind: 'missed' | 'longer', row: ScheduledWorkout) => void
  readonly onShorter?: (entry: LaneEntry) => void
  readonly onAnswerWhy?: (row: ScheduledWorkout, reason: MissedReason) => void
  readonly onOpenBreak?: (planBreak: CalendarBreak) => void
  readonly onOpenLane?: (day: WeekDayModel) => void
  readonly onOldLane?: (day: WeekDayModel, answer: 'yes' | 'no' | 'edit') => void
  readonly onAddRide?: (day: Day) => void
}

export interface WeekDayCardState {
  readonly steps: StepsByWorkout
  readonly today: Day
  /** The day's action is under way. */
  readonly busyDate?: Day | undefined
  readonly replacingKey?: EntityId | undefined
  readonly replaceFailed?: { readonly key: EntityId; readonly message: string } | undefined
  /** Ormelo has a question about this day. */
  readonly asks?: Day | undefined
  /** A card that belongs to one of the days. */
  readonly proposal?: { readonly date: Day; readonly card: ReactNode } | undefined
}
