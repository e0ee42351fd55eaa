import type { CalendarView } from '../view/use-calendar-view.ts'
import type { CalendarExits, CalendarHost } from './calendar-host.ts'
import type { CalendarDesk } from './use-calendar-desk.ts'
import { useChangeUndo } from './use-change-undo.ts'
import { useMissedActions } from './use-missed-actions.ts'
import { useOpenPlannedWorkout } from './use-open-planned-workout.ts'
import { useRideActions } from './use-ride-actions.tsx'
import { useUsualWeekActions } from './use-usual-week-actions.ts'

/** All that the rider can do on the calendar, and where it leads. */
export function useCalendarHost(
  desk: CalendarDesk,
  { load, shown, reload }: CalendarView,
  goToWeek: CalendarHost['goToWeek'],
  exits: CalendarExits,
): CalendarHost {
  return {
    desk,
    rides: useRideActions(desk, reload, exits.onRide),
    missed: useMissedActions(desk, reload),
    usualWeek: useUsualWeekActions(desk),
    changes: useChangeUndo(desk, reload),
    openPlannedWorkout: useOpenPlannedWorkout(desk),
    exits,
    weeks: load?.weeks ?? [],
    shownWeek: shown.week,
    goToWeek,
    reload,
  }
}
