import type { Day } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import type { CalendarWeek } from '#core/contract/records/schedule-views.ts'
import type { StartRide } from '../../../parts/services/use-start-ride.ts'
import type { CalendarDesk } from './use-calendar-desk.ts'
import type { ChangeUndo } from './use-change-undo.ts'
import type { MissedActions } from './use-missed-actions.ts'
import type { RideActions } from './use-ride-actions.tsx'
import type { UsualWeekActions } from './use-usual-week-actions.ts'
import type { OpenedRow } from './week-sheet.ts'

/** Where the calendar leads. What is absent is not offered. */
export interface CalendarExits {
  readonly onRide?: StartRide | undefined
  readonly onCustomize?: ((workout: WorkoutSummary) => void) | undefined
  readonly onBrowsePlans?: (() => void) | undefined
  readonly onOpenPlan?: ((planId: EntityId) => void) | undefined
  readonly onBrowseWorkouts?: (() => void) | undefined
  readonly onChangeGoal?: ((action: 'change' | 'set') => void) | undefined
  readonly onOpenIntegrations?: (() => void) | undefined
  readonly onOpenPlanChanges?: (() => void) | undefined
}

/** What the dialogs over the calendar work with. */
export interface CalendarHost {
  readonly desk: CalendarDesk
  readonly rides: RideActions
  readonly missed: MissedActions
  readonly usualWeek: UsualWeekActions
  readonly changes: ChangeUndo
  readonly exits: CalendarExits
  /** Those that are shown. */
  readonly weeks: readonly CalendarWeek[]
  /** A Monday. */
  readonly shownWeek: Day
  openPlannedWorkout(row: ScheduledWorkout, opened?: OpenedRow): Promise<void>
  goToWeek(day: Day): void
  reload(): Promise<void>
}
