import type { CalendarView } from '../view/use-calendar-view.ts'
import type { CalendarHost } from './calendar-host.ts'
import type { CalendarDesk } from './use-calendar-desk.ts'
import { useChangeUndo } from './use-change-undo.ts'
import { useMissedActions } from './use-missed-actions.ts'
import { useOpenPlannedWorkout } from './use-open-planned-workout.ts'
import { useRideActions } from './use-ride-actions.ts'
import { useUsualWeekActions } from './use-usual-week-actions.ts'

/** All that the rider can do on the calendar. */
export function useCalendarHost(
  desk: CalendarDesk,
  { load, shown, reload }: CalendarView,
  goToWeek: CalendarHost['goToWeek'],
): CalendarHost {
  return {
    desk,
    rides: useRideActions(desk, reload),
    missed: useMissedActions(desk, reload),
    usualWeek: useUsualWeekActions(desk),
    changes: useChangeUndo(desk, reload),
    openPlannedWorkout: useOpenPlannedWorkout(desk),
    weeks: load?.weeks ?? [],
    shownWeek: shown.week,
    goToWeek,
    reload,
  }
}
