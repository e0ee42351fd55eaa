import { parseDayInput, parseIdText, requireText } from '#account/input-checks.ts'
import type { CalendarService } from '#account/schedule/calendar-service.ts'
import type { ScheduleService } from '#account/schedule/schedule-service.ts'
import type { ScheduleCalls } from '#core/contract/account-calls.ts'
import { instant } from '#core/contract/records/fields.ts'
import { BendRequest, ChangeKind } from '#core/contract/records/goal-records.ts'
import { type Handlers, parseWith } from './handlers.ts'
import {
  parseAddWorkout,
  parseBreak,
  parseBreakDelete,
  parseBreakMove,
  parseDayRange,
  parsePlanShift,
  parsePlanStart,
  parseReplaceWorkout,
  parseUndoOptions,
  parseWorkoutDays,
} from './schedule-inputs.ts'

export interface ScheduleHandlerOptions {
  readonly schedule: ScheduleService
  readonly calendar: CalendarService
}

const maxSeenAtOnce = 200

export function scheduleHandlers({ schedule, calendar }: ScheduleHandlerOptions): Handlers<ScheduleCalls> {
  const workoutId = (id: unknown) => requireText(id, 'scheduled workout id')
  const scheduleId = (id: unknown) => requireText(id, 'schedule id')
  return {
    'schedule:preview': (plan) => schedule.preview(parsePlanStart(plan)),
    'schedule:start': (plan) => schedule.start(parsePlanStart(plan)),
    'schedule:remove': (id) => schedule.remove(scheduleId(id)),
    'schedule:move': (id, date) => schedule.move(workoutId(id), parseDayInput(date, 'date')),
    'schedule:skip': (id) => schedule.skip(workoutId(id)),
    'schedule:restore': (id) => schedule.restore(workoutId(id)),
    'schedule:replaceWithRide': (id, rideId) =>
      schedule.replaceWithRide(workoutId(id), requireText(rideId, 'ride id')),
    'schedule:undoReplace': (id) => schedule.undoReplace(workoutId(id)),
    'schedule:replaceWorkout': (input) => schedule.replaceWorkout(parseReplaceWorkout(input)),
    'schedule:addWorkout': (input) => schedule.addWorkout(parseAddWorkout(input)),
    'schedule:removeRide': (id) => schedule.removeRide(workoutId(id)),
    'schedule:putBack': (id) => schedule.putBack(workoutId(id)),
    'schedule:get': (id) => schedule.get(workoutId(id)),
    'schedule:active': () => schedule.current(),
    'schedule:remainingCount': (id, from) =>
      schedule.remainingCount(scheduleId(id), parseDayInput(from, 'date')),
    'schedule:affected': (startDate) => schedule.affected(parseDayInput(startDate, 'start date')),
    'schedule:nextWorkout': (id) => schedule.nextWorkout(scheduleId(id)),
    'schedule:shift': (shift) => schedule.shift(parsePlanShift(shift)),
    'schedule:remainingWorkouts': (id) => schedule.remainingWorkouts(scheduleId(id)),
    'schedule:changeDays': (days) => schedule.changeDays(parseWorkoutDays(days)),
    'schedule:listBreaks': () => schedule.listBreaks(),
    'schedule:history': () => schedule.history(),
    'schedule:previewBreak': (input) => schedule.previewBreak(parseBreak(input)),
    'schedule:insertBreak': (input) => schedule.insertBreak(parseBreak(input)),
    'schedule:moveBreak': (move) => schedule.moveBreak(parseBreakMove(move)),
    'schedule:deleteBreak': (input) => schedule.deleteBreak(parseBreakDelete(input)),
    'schedule:applyBend': (request) =>
      schedule.applyBend(parseWith(BendRequest, request, 'Invalid change to the plan')),
    'schedule:undoChange': (id, options) =>
      schedule.undoChange(requireText(id, 'change id'), parseUndoOptions(options)),
    'schedule:undoGroup': (id) => schedule.undoGroup(requireText(id, 'group id')),
    'schedule:setStanding': (kind, on, from) => {
      const refusal = 'Invalid kind of change'
      const known = parseWith(ChangeKind, kind, refusal)
      if (typeof on !== 'boolean' || (from !== 'always_tap' && from !== 'settings')) throw new Error(refusal)
      return schedule.setStanding(known, on, from)
    },
    'schedule:changes': (range) => schedule.changes(parseDayRange(range)),
    'schedule:changesOf': (id) => schedule.changesOf(requireText(id, 'group id')),
    'schedule:standing': () => schedule.standing(),
    'schedule:markSeen': (ids, at) => {
      const refusal = 'changes seen'
      if (!Array.isArray(ids) || ids.length > maxSeenAtOnce) throw new Error(`Invalid ${refusal}`)
      const checked = ids.map((id) => parseIdText(id, refusal))
      return schedule.markSeen(checked, parseWith(instant, at, 'Invalid time seen'))
    },
    'calendar:weeks': (range) => calendar.weeks(parseDayRange(range)),
  }
}
