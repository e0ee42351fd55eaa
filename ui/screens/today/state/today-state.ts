import { addDays, type Day } from '#core/base/days.ts'
import { present } from '#core/base/present.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import type { CalendarWeek, CalendarWeekDay } from '#core/contract/records/schedule-views.ts'
import { replaceCandidates, rideOfDay } from '#core/schedule/day-items.ts'
import { settlingSeconds } from '#core/training/workouts/completed-workout.ts'

/** What the rider's day is about. */
export type TodayState =
  | DoneToday
  | { readonly kind: 'planned'; readonly row: ScheduledWorkout }
  /** A rest day before the ride of tomorrow. */
  | { readonly kind: 'next'; readonly row: ScheduledWorkout }
  | IdleToday

export interface DoneToday {
  readonly kind: 'done'
  readonly ride: Ride
  /** What it was planned as. */
  readonly row?: ScheduledWorkout
  readonly next?: ScheduledWorkout
  /** Planned for today and still to be done. */
  readonly open?: ScheduledWorkout
  /** Rides of the day that could count for the open one. */
  readonly replaceWith?: readonly Ride[]
}

export interface IdleToday {
  /** `setup`: the rider has not ridden yet. */
  readonly kind: 'nothing' | 'setup'
  /** Later than tomorrow, but on days off. */
  readonly next?: ScheduledWorkout | undefined
}

interface TodayInput {
  readonly today: Day
  readonly weeks: readonly CalendarWeek[]
  readonly lastRide: Ride | undefined
}

export function todayState({ today, weeks, lastRide }: TodayInput): TodayState {
  const days = weeks.flatMap((week) => week.days)
  const day = days.find(({ date }) => date === today)
  const open = day?.planned.find(isOpen)
  const next = days.filter(({ date }) => date > today).flatMap(({ planned }) => planned.filter(isOpen))[0]

  const ride = day && rideOfDay(day)
  const hasLongRide = day?.rides.some(({ metrics }) => metrics.durationSeconds >= settlingSeconds)
  if (open && !hasLongRide) return { kind: 'planned', row: open }
  if (ride) {
    const replaceWith = open && replaceCandidates(day, open, today)
    return present<DoneToday>({ kind: 'done', ride, next, row: rowOf(ride, day), open, replaceWith })
  }
  // on days off nobody has to be told why they rest, and the day of an event is none to rest on
  if (next?.date === addDays(today, 1) && !day?.planBreak && !day?.isEvent) return { kind: 'next', row: next }
  return present<IdleToday>({ kind: lastRide ? 'nothing' : 'setup', next })
}

/** The planned ride that the day's card is about. */
export function todayCardRow(state: TodayState): ScheduledWorkout | undefined {
  if (state.kind === 'planned' || state.kind === 'next') return state.row
  return state.kind === 'done' ? state.open : undefined
}

function isOpen({ status }: ScheduledWorkout): boolean {
  return status === 'planned'
}

function rowOf(ride: Ride, day: CalendarWeekDay): ScheduledWorkout | undefined {
  return day.planned.find(
    (row) => row.status === 'done' && (row.rideId === ride.id || row.id === ride.scheduledWorkoutId),
  )
}
