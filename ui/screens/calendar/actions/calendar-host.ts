import type { Day } from '#core/base/days.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { CalendarWeek } from '#core/contract/records/schedule-views.ts'
import type { CalendarDesk } from './use-calendar-desk.ts'
import type { ChangeUndo } from './use-change-undo.ts'
import type { MissedActions } from './use-missed-actions.ts'
import type { RideActions } from './use-ride-actions.ts'
import type { UsualWeekActions } from './use-usual-week-actions.ts'
import type { OpenedRow } from './week-sheet.ts'

/** What the dialogs over the calendar work with. */
export interface CalendarHost {
  readonly desk: CalendarDesk
  readonly rides: RideActions
  readonly missed: MissedActions
  readonly usualWeek: UsualWeekActions
  readonly changes: ChangeUndo
  /** Those that are shown. */
  readonly weeks: readonly CalendarWeek[]
  /** A Monday. */
  readonly shownWeek: Day
  openPlannedWorkout(row: ScheduledWorkout, opened?: OpenedRow): Promise<void>
  goToWeek(day: Day): void
  reload(): Promise<void>
}
