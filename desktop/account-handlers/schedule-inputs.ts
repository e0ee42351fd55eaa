import { parseDayInput, parseFlag, parseIdText, parseWeekdays } from '#account/input-checks.ts'
import { daysBetween } from '#core/base/days.ts'
import { present } from '#core/base/present.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import type {
  AddWorkoutInput,
  BreakDelete,
  BreakInput,
  BreakMove,
  DayRange,
  PlanShift,
  PlanStart,
  ReplaceWorkoutInput,
  UndoOptions,
  WorkoutDays,
} from '#core/contract/records/schedule-views.ts'

// The order of the checks decides which fault is named.

const maxRangeDays = 400
const maxBreakName = 60
const undoneHow = ['undo', 'later_answer', 'undo_failed_retry'] as const

export function parsePlanStart(value: unknown): PlanStart {
  const { planId, startDate, weekdays, from } = objectOf(value, 'plan schedule')
  return present({
    planId: parseIdText(planId, 'plan id'),
    startDate: parseDayInput(startDate, 'start date'),
    weekdays: parseWeekdays(weekdays),
    from: from === undefined || from === null ? undefined : parseDayInput(from, 'first day'),
  })
}

export function parseReplaceWorkout(value: unknown): ReplaceWorkoutInput {
  const { id, workoutId } = objectOf(value, 'replace input')
  return { id: parseIdText(id, 'scheduled workout id'), workoutId: parseIdText(workoutId, 'workout id') }
}

export function parseAddWorkout(value: unknown): AddWorkoutInput {
  const { workoutId, date } = objectOf(value, 'add input')
  return { workoutId: parseIdText(workoutId, 'workout id'), date: parseDayInput(date, 'date') }
}

export function parseWorkoutDays(value: unknown): WorkoutDays {
  const { scheduleId, weekdays } = objectOf(value, 'workout days')
  return { scheduleId: parseIdText(scheduleId, 'schedule id'), weekdays: parseWeekdays(weekdays) }
}

export function parsePlanShift(value: unknown): PlanShift {
  const { scheduleId, from, to } = objectOf(value, 'plan shift')
  return {
    scheduleId: parseIdText(scheduleId, 'schedule id'),
    from: parseDayInput(from, 'shift from date'),
    to: parseDayInput(to, 'shift to date'),
  }
}

export function parseBreak(value: unknown): BreakInput {
  const { mode, breakId, ...input } = objectOf(value, 'break')
  if (mode !== 'shift' && mode !== 'remove') throw new Error('Invalid break kind')
  return present({
    mode,
    ...breakDaysOf(input),
    breakId: breakId === undefined || breakId === null ? undefined : parseIdText(breakId, 'break id'),
  })
}

export function parseBreakMove(value: unknown): BreakMove {
  const { breakId, ...input } = objectOf(value, 'break')
  return { breakId: parseIdText(breakId, 'break id'), ...breakDaysOf(input) }
}

export function parseBreakDelete(value: unknown): BreakDelete {
  const { breakId, reschedule } = objectOf(value, 'break')
  const checked = parseFlag(reschedule, 'break reschedule')
  return { breakId: parseIdText(breakId, 'break id'), reschedule: checked }
}

export function parseDayRange(value: unknown): DayRange {
  const range = objectOf(value, 'calendar range')
  const from = parseDayInput(range.from, 'range start')
  const to = parseDayInput(range.to, 'range end')
  if (to < from) throw new Error('Invalid calendar range')
  if (daysBetween(from, to) + 1 > maxRangeDays) {
    throw new Error(`Invalid calendar range: more than ${maxRangeDays} days`)
  }
  return { from, to }
}

export function parseUndoOptions(value: unknown): UndoOptions | undefined {
  if (value === undefined || value === null) return undefined
  const options = objectOf(value, 'undo options')
  const toDate = options.toDate === undefined ? undefined : parseDayInput(options.toDate, 'day')
  const how = undoneHow.find((known) => known === options.how)
  if (options.how !== undefined && !how) throw new Error('Invalid undo options')
  return present({ toDate, how })
}

function breakDaysOf({ name, start, end, past }: Readonly<Record<string, unknown>>) {
  if (typeof name !== 'string' || name.length > maxBreakName) throw new Error('Invalid break name')
  return present({
    name,
    start: parseDayInput(start, 'break start'),
    end: parseDayInput(end, 'break end'),
    past: past === true || undefined,
  })
}

function objectOf(value: unknown, what: string): Readonly<Record<string, unknown>> {
  const record = recordOf(value)
  if (!record) throw new Error(`Invalid ${what}`)
  return record
}
