import { present } from '#core/base/present.ts'
import { CalendarBreak, PlanSchedule, ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import { readAs } from '#core/contract/records/fields.ts'
import { WorkoutTest } from '#core/contract/records/workout-records.ts'
import { json, plain, recordTable } from '../database/record-table.ts'
import type { SqlAccess, SqlRow } from '../database/sql-access.ts'
import { titleFromSteps } from '../library/title-from-steps.ts'
import { checkedRow } from './checked-row.ts'

type StoredBreak = Omit<CalendarBreak, 'start' | 'end'> & {
  readonly startDate: string
  readonly endDate: string
}

const schedules = recordTable<Omit<PlanSchedule, 'planPhase'>>('plan_schedule', {
  id: plain,
  planId: plain,
  planName: plain,
  startDate: plain,
  weekdays: json,
  weekCount: plain,
  endedAt: plain,
  endDate: plain,
  segments: {
    ...json,
    absent: '[]',
    read: (column) => (column === '[]' ? undefined : JSON.parse(String(column))),
  },
  createdAt: plain,
  updatedAt: plain,
})

const workouts = recordTable<Omit<ScheduledWorkout, 'title' | 'test'>>('scheduled_workout', {
  id: plain,
  scheduleId: plain,
  planId: plain,
  planItemId: plain,
  weekNumber: plain,
  slot: plain,
  date: plain,
  position: plain,
  status: plain,
  activity: plain,
  name: plain,
  description: plain,
  durationSeconds: plain,
  load: plain,
  effort: plain,
  distanceMeters: plain,
  zoneId: plain,
  workoutId: plain,
  rideId: plain,
  createdAt: plain,
  updatedAt: plain,
})

const breaks = recordTable<StoredBreak>('calendar_break', {
  id: plain,
  name: plain,
  startDate: plain,
  endDate: plain,
  mode: plain,
  createdAt: plain,
  updatedAt: plain,
})

export const putPlanSchedule = schedules.put
export const putScheduledWorkout = workouts.put

export function putCalendarBreak(db: SqlAccess, { start, end, ...daysOff }: CalendarBreak): Promise<void> {
  return breaks.put(db, { ...daysOff, startDate: start, endDate: end })
}

/** With the phase of its plan, for as long as the library has it. */
export const scheduleColumns = `${schedules.columns},
  (SELECT phase FROM plan WHERE plan.id = plan_schedule.plan_id) AS plan_phase`

/** With what its workout tells about it: the steps, which give it its title, and whether it is a test. */
export const workoutColumns = `${workouts.columns},
  (SELECT steps FROM workout WHERE workout.id = scheduled_workout.workout_id) AS workout_steps,
  (SELECT test FROM workout WHERE workout.id = scheduled_workout.workout_id) AS workout_test`

export const breakColumns = breaks.columns

export function scheduleFromRow(row: SqlRow): PlanSchedule {
  const schedule = checkedRow(PlanSchedule, {
    ...schedules.fromRow(row),
    ...(row.plan_phase === null ? {} : { planPhase: row.plan_phase }),
  })
  const { weekdays, weekCount, segments = [] } = schedule
  if (weekdays.length === 0 || weekCount < 1) throw new Error('The plan has no days.')
  for (const [index, { fromSlot, weekdays: ofSegment }] of segments.entries()) {
    const isNext = index === 0 ? fromSlot === 0 : fromSlot > segments[index - 1]!.fromSlot
    if (!isNext || ofSegment.length !== weekdays.length)
      throw new Error('The plan’s layouts don’t fit together.')
  }
  return schedule
}

export function workoutFromRow(row: SqlRow): ScheduledWorkout {
  const workout = checkedRow(ScheduledWorkout, workouts.fromRow(row))
  const title = titleFromSteps(row.workout_steps, row.workout_test)
  return present({ ...workout, title, test: readAs(WorkoutTest, row.workout_test) })
}

export function breakFromRow(row: SqlRow): CalendarBreak {
  const { startDate, endDate, ...daysOff } = breaks.fromRow(row)
  return checkedRow(CalendarBreak, { ...daysOff, start: startDate, end: endDate })
}
