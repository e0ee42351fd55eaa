import type { Day, Instant } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import type { ServiceOf } from '#core/contract/account-calls.ts'
import type { PlanSchedule, ScheduledWorkout } from '#core/contract/calendar-records.ts'

/** The plan on the rider's calendar. Its operations are the page's calls of the same names. */
export type ScheduleService = Omit<ServiceOf<'schedule'>, 'active'> & {
  readonly active: ReadableValue<PlanSchedule | undefined>
  /** Reads the active plan again. */
  load(): Promise<void>
}

export type CalendarService = ServiceOf<'calendar'>

/** What rides and goals need of the calendar's rows. */
export interface ScheduleRows {
  get(id: EntityId): Promise<ScheduledWorkout | undefined>
  getSchedule(id: EntityId): Promise<PlanSchedule | undefined>
  plannedOn(day: Day, workoutId: EntityId): Promise<ScheduledWorkout | undefined>
  update(
    id: EntityId,
    change: { readonly status: 'done'; readonly rideId: EntityId; readonly date: Day },
    at: Instant,
  ): Promise<void>
  releaseRide(rideId: EntityId, at: Instant, scheduledWorkoutId?: EntityId): Promise<void>
}

export interface ScheduleServices {
  readonly rows: ScheduleRows
  readonly schedule: ScheduleService
  readonly calendar: CalendarService
}

const noWorkout = 'That workout is no longer on your calendar.'
const noPlan = 'That plan is not on your calendar.'
const noBreak = 'Those days off are no longer on your calendar.'
const notYet = 'Your calendar takes no plans and workouts yet.'

/** A calendar that nothing has been put on. */
export function emptySchedule(): ScheduleServices {
  const none = async () => undefined
  const nothing = async () => []
  const fails = (message: string) => async () => {
    throw new Error(message)
  }
  const standing = async () => ({
    moved: false,
    shorter: false,
    swapped: false,
    easier: false,
    harder: false,
    range: false,
    lastUsed: {},
  })
  return {
    rows: {
      get: none,
      getSchedule: none,
      plannedOn: none,
      update: async () => {},
      releaseRide: async () => {},
    },
    calendar: { weeks: nothing },
    schedule: {
      load: async () => {},
      active: observable<PlanSchedule | undefined>(undefined),
      preview: fails(notYet),
      start: fails(notYet),
      remove: fails(noPlan),
      move: fails(noWorkout),
      skip: fails(noWorkout),
      restore: fails(noWorkout),
      replaceWithRide: fails(noWorkout),
      undoReplace: fails("That can't be undone any more."),
      replaceWorkout: fails(noWorkout),
      addWorkout: fails(notYet),
      removeRide: fails(noWorkout),
      putBack: fails("That ride can't be put back now."),
      get: none,
      remainingCount: async () => 0,
      affected: nothing,
      nextWorkout: none,
      shift: fails(noPlan),
      remainingWorkouts: none,
      changeDays: fails(noPlan),
      listBreaks: nothing,
      history: nothing,
      previewBreak: fails(notYet),
      insertBreak: fails(notYet),
      moveBreak: fails(noBreak),
      deleteBreak: fails(noBreak),
      applyBend: nothing,
      undoChange: async () => ({ ok: false, why: 'gone' }),
      undoGroup: async () => ({ ok: false, why: 'gone' }),
      setStanding: fails(notYet),
      changes: nothing,
      changesOf: nothing,
      standing,
      markSeen: async () => {},
    },
  }
}
