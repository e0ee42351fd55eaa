import { addDays, type Day, mondayOf } from '#core/base/days.ts'
import type { PlanSchedule } from '#core/contract/calendar-records.ts'
import type { DayRange } from '#core/contract/schedule-views.ts'
import { scheduleEndDate } from '#core/schedule/schedule-layout.ts'
import {
  addMonths,
  formatDateRange,
  formatMonthYear,
  formatShortDate,
  monthGridRange,
  weekTitle,
} from '#core/words/days.ts'

export const calendarZooms = ['week', 'month', 'plan'] as const
export type CalendarZoom = (typeof calendarZooms)[number]

/** What the calendar shows. Each zoom keeps its place while another is looked at. */
export interface WeekView {
  readonly zoom: CalendarZoom
  /** A Monday. */
  readonly week: Day
  /** The first day of a month. */
  readonly month: Day
}

export interface ViewStart {
  readonly zoom?: CalendarZoom | undefined
  readonly week?: Day | undefined
  readonly month?: Day | undefined
}

export function startView({ zoom = 'week', week, month }: ViewStart, today: Day): WeekView {
  return { zoom, week: mondayOf(week ?? today), month: month ?? addMonths(week ?? today, 0) }
}

/** What is loaded shows only in the view that it was loaded for. */
export function viewKey({ zoom, week, month }: WeekView): string {
  return { week: `week:${week}`, month: `month:${month}`, plan: 'plan' }[zoom]
}

/** The days to load; nothing for a plan that there is not. */
export function viewRange(
  view: WeekView,
  today: Day,
  active: PlanSchedule | undefined,
): DayRange | undefined {
  switch (view.zoom) {
    case 'week': {
      const sunday = addDays(view.week, 6)
      // what was ridden since tells whether a missed ride can still be made up
      const to = today > sunday ? [today, addDays(sunday, 7)].sort()[0]! : sunday
      return { from: view.week, to }
    }
    case 'month':
      return monthGridRange(view.month)
    case 'plan':
      return active && { from: active.startDate, to: scheduleEndDate(active) }
  }
}

export interface PagerStep {
  readonly label: string
  /** From what was last asked for, so that quick steps add up. */
  to(requested: WeekView): WeekView
}

export interface Pager {
  readonly label: string
  readonly range: string
  readonly previous: PagerStep
  readonly next: PagerStep
  /** The way back to today. */
  readonly current?: PagerStep
}

/** The ways to the neighbours of what is shown; the plan is shown whole. */
export function pagerOf(shown: WeekView, today: Day): Pager | undefined {
  if (shown.zoom === 'week') {
    const thisWeek = mondayOf(today)
    const step = (days: number): PagerStep => ({
      label: `Week of ${formatShortDate(addDays(shown.week, days), today)}`,
      to: (requested) => ({ ...requested, week: addDays(requested.week, days) }),
    })
    return {
      label: weekTitle(shown.week, today),
      range: formatDateRange(shown.week, addDays(shown.week, 6), today),
      previous: step(-7),
      next: step(7),
      ...(shown.week === thisWeek
        ? {}
        : { current: { label: 'This week', to: (requested) => ({ ...requested, week: thisWeek }) } }),
    }
  }
  if (shown.zoom === 'month') {
    const thisMonth = addMonths(today, 0)
    const { from, to } = monthGridRange(shown.month)
    const step = (months: number): PagerStep => ({
      label: formatMonthYear(addMonths(shown.month, months)),
      to: (requested) => ({ ...requested, month: addMonths(requested.month, months) }),
    })
    return {
      label: formatMonthYear(shown.month),
      range: formatDateRange(from, to, today),
      previous: step(-1),
      next: step(1),
      ...(shown.month === thisMonth
        ? {}
        : { current: { label: 'This month', to: (requested) => ({ ...requested, month: thisMonth }) } }),
    }
  }
  return undefined
}
