import { type Day, mondayOf } from '#core/base/days.ts'
import type { CalendarView } from './use-calendar-view.ts'
import { type CalendarZoom, type PagerStep, pagedView, type WeekView } from './week-view.ts'

export interface CalendarMoves {
  pickZoom(zoom: CalendarZoom): void
  page(step: PagerStep): void
  /** To the week of any day. */
  goToWeek(day: Day): void
}

export interface MoveListeners {
  readonly onViewChange?: ((view: WeekView) => void) | undefined
  /** Also for the zoom that is shown already. */
  readonly onZoomChosen?: ((zoom: CalendarZoom) => void) | undefined
}

/** The ways through the calendar. */
export function useCalendarMoves(
  { latest, change }: Pick<CalendarView, 'latest' | 'change'>,
  today: Day,
  { onViewChange, onZoomChosen }: MoveListeners,
): CalendarMoves {
  const go = (view: WeekView) => {
    change(view)
    onViewChange?.(view)
  }
  return {
    pickZoom(zoom) {
      onZoomChosen?.(zoom)
      if (zoom !== latest().zoom) go({ ...latest(), zoom })
    },
    page: (step) => go(pagedView(latest(), step, today)),
    goToWeek: (day) => go({ ...latest(), zoom: 'week', week: mondayOf(day) }),
  }
}
