import { addDays, type Day } from '#core/base/days.ts'
import { orLog } from '#core/base/or-log.ts'
import { present } from '#core/base/present.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'
import type { CalendarWeek } from '#core/contract/records/schedule-views.ts'
import type { StepsByWorkout } from '#core/schedule/day-items.ts'
import { scheduleEndDate } from '#core/schedule/schedule-layout.ts'
import type { PageServices } from '#platform/services-record.ts'
import { viewKey, viewRange, type WeekView } from './week-view.ts'

/** All that one view of the calendar draws. */
export interface CalendarLoad {
  readonly key: string
  readonly weeks: readonly CalendarWeek[]
  readonly steps: StepsByWorkout
  /** The rider has ridden at all. */
  readonly hasRides: boolean
  /** With `changes`: only for a week. */
  readonly planWeeks?: readonly CalendarWeek[]
  readonly changes?: readonly PlanChange[]
}

type CalendarSources = Pick<PageServices, 'calendar' | 'rides' | 'schedule' | 'workouts'>

export async function readCalendar(
  { calendar, rides, schedule, workouts }: CalendarSources,
  view: WeekView,
  today: Day,
): Promise<CalendarLoad> {
  const key = viewKey(view)
  const active = schedule.active.get()
  const range = viewRange(view, today, active)
  if (!range) return { key, weeks: [], steps: new Map(), hasRides: false }
  const isWeek = view.zoom === 'week'
  const [weeks, { total }, planWeeks, changes] = await Promise.all([
    calendar.weeks(range),
    rides.list({ limit: 1 }),
    isWeek && active ? calendar.weeks(planRange(active)) : undefined,
    isWeek ? schedule.changes({ from: addDays(view.week, -7), to: addDays(view.week, 13) }) : undefined,
  ])
  const steps = view.zoom === 'plan' ? new Map() : await readSteps(workouts, weeks)
  return present({ key, weeks, steps, hasRides: total > 0, planWeeks, changes })
}

function planRange(active: PlanSchedule) {
  return { from: active.startDate, to: scheduleEndDate(active) }
}

/** A workout that can't be read leaves its rides without a drawing. */
async function readSteps(
  workouts: CalendarSources['workouts'],
  weeks: readonly CalendarWeek[],
): Promise<StepsByWorkout> {
  const rows = weeks.flatMap(({ days }) => days).flatMap(({ planned }) => planned)
  const ids = [...new Set(rows.flatMap(({ workoutId }) => workoutId ?? []))]
  const found = await Promise.all(
    ids.map((id) => orLog(workouts.get(id), `[ormelo:ui] could not read ${id}`)),
  )
  return new Map(found.flatMap((workout) => (workout ? [[workout.id, workout.steps]] : [])))
}
