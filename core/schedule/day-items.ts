import type { Day } from '../base/days.ts'
import type { EntityId } from '../base/ids.ts'
import { present } from '../base/present.ts'
import type { WeekSlot } from '../contract/records/athlete-records.ts'
import type { ScheduledWorkout } from '../contract/records/calendar-records.ts'
import type { Ride } from '../contract/records/ride-records.ts'
import type { CalendarWeekDay } from '../contract/records/schedule-views.ts'
import type { WorkoutStep, WorkoutTitleText } from '../contract/records/workout-records.ts'
import { hasHeartSteps } from '../training/heart/heart-step-setup.ts'
import { rideTitle } from '../training/rides/ridden-workout.ts'
import { rideDominantZone } from '../training/rides/ride-zone.ts'
import { isWholeWorkout } from '../training/workouts/completed-workout.ts'
import type { PowerZoneNumber } from '../training/zones.ts'
import { trainingZoneById } from '../workouts/catalog-zones.ts'
import { endsTimeOff } from './missed/time-off.ts'
import { upcomingDayFit } from './planned-day-fit.ts'

/** One entry of a day: a ride with the planned workout it did, or a planned workout that no ride did. */
export type DayItem = RiddenItem | PlannedItem

interface DayItemLook {
  readonly key: EntityId
  readonly name: string
  /** A ride without a workout. */
  readonly free: boolean
  readonly title?: WorkoutTitleText
  readonly zone?: PowerZoneNumber
  /** Holds steps by heart rate. */
  readonly heart?: true
}

export interface RiddenItem extends DayItemLook {
  readonly kind: 'ride'
  readonly status: 'ridden' | 'cutShort'
  readonly ride: Ride
  readonly planned?: ScheduledWorkout
}

export interface PlannedItem extends DayItemLook {
  readonly kind: 'planned'
  readonly status: 'planned' | 'missed' | 'skipped' | 'rodeOther'
  readonly planned: ScheduledWorkout
  /** The minutes of its day, when it is longer than those. */
  readonly tooLongFor?: number
  /** Rides of the day that could count for it. */
  readonly replaceWith?: readonly Ride[]
}

export type StepsByWorkout = ReadonlyMap<EntityId, readonly WorkoutStep[]>

type DayEntries = Pick<CalendarWeekDay, 'rides' | 'planned'>

/** The rides of a day, then what else was planned. Without the usual week no ride is marked as too long. */
export function buildDayItems(
  day: DayEntries,
  today: Day,
  slots: readonly WeekSlot[] = [],
  steps?: StepsByWorkout,
): DayItem[] {
  const matched = new Set<ScheduledWorkout>()
  const ridden = day.rides.map((ride) => {
    const row =
      day.planned.find((planned) => isDoneWith(ride, planned)) ??
      day.planned.find((planned) => wasStoppedEarly(planned, ride, today))
    if (row) matched.add(row)
    return riddenItem(ride, row, steps)
  })
  const open = day.planned
    .filter((row) => !matched.has(row))
    .map((row) => plannedItem(row, day, today, slots, steps))
  return [...ridden, ...open]
}

function isDoneWith(ride: Pick<Ride, 'id'>, row: ScheduledWorkout): boolean {
  return row.status === 'done' && row.rideId === ride.id
}

/** Whether a ride was the one that the plan had for it: any other may count for it too. */
export function isRiddenAsPlanned(
  ride: Pick<Ride, 'workoutId'>,
  row: Pick<ScheduledWorkout, 'workoutId'>,
): boolean {
  return ride.workoutId === row.workoutId
}

/** Whether a ride began a planned one and stopped too early to have done it, on a day that is over. */
function wasStoppedEarly(
  row: ScheduledWorkout,
  { scheduledWorkoutId }: Pick<Ride, 'scheduledWorkoutId'>,
  today: Day,
): boolean {
  return row.status === 'planned' && row.date < today && row.id === scheduledWorkoutId
}

/** The rides that may count for a planned one: those of its day that count for none yet. */
export function replaceCandidates(day: DayEntries, row: ScheduledWorkout, today: Day): Ride[] {
  if (row.status !== 'planned' || row.activity !== 'cycling' || row.date > today) return []
  return day.rides.filter(
    (ride) => endsTimeOff(ride) && !day.planned.some((planned) => isDoneWith(ride, planned)),
  )
}

/** The ride that a day is known by: of those that did a planned one, else of all, the longest. */
export function rideOfDay({ rides, planned }: DayEntries): Ride | undefined {
  const counted = rides.filter((ride) => planned.some((row) => isDoneWith(ride, row)))
  const [first, ...others] = counted.length > 0 ? counted : rides
  return others.reduce(
    (most, ride) => (most && most.metrics.durationSeconds >= ride.metrics.durationSeconds ? most : ride),
    first,
  )
}

/** What of a day is still to be done: a past ride in whose place another was ridden is not. */
export function plannedStillOpen(day: DayEntries, today: Day): ScheduledWorkout[] {
  return day.planned.filter(
    (row) => row.status === 'planned' && !isSupersededByRide(row, today, day.rides.length),
  )
}

function riddenItem(ride: Ride, planned: ScheduledWorkout | undefined, steps?: StepsByWorkout): RiddenItem {
  const free = ride.workoutName === undefined
  const known = ride.steps ?? (ride.workoutId ? steps?.get(ride.workoutId) : undefined)
  const asPlanned = planned && isRiddenAsPlanned(ride, planned) ? planned : undefined
  return present<RiddenItem>({
    key: ride.id,
    kind: 'ride',
    status: isWholeWorkout(ride) && planned?.status !== 'planned' ? 'ridden' : 'cutShort',
    name: rideTitle(ride),
    free,
    ride,
    planned,
    title: free ? undefined : (ride.workoutTitle ?? asPlanned?.title),
    zone: free
      ? undefined
      : ((asPlanned && plannedZone(asPlanned)) ?? rideDominantZone(ride.steps, ride.metrics)),
    heart: known && hasHeartSteps(known) ? true : undefined,
  })
}

function plannedItem(
  row: ScheduledWorkout,
  day: DayEntries,
  today: Day,
  slots: readonly WeekSlot[],
  steps?: StepsByWorkout,
): PlannedItem {
  const replaceWith = replaceCandidates(day, row, today)
  const known = row.workoutId ? steps?.get(row.workoutId) : undefined
  const fit = upcomingDayFit(row, today, slots)?.fit
  return present<PlannedItem>({
    key: row.id,
    kind: 'planned',
    status: plannedStatus(row, today, day.rides.length),
    name: row.name,
    free: false,
    planned: row,
    title: row.title,
    zone: plannedZone(row),
    tooLongFor: fit && !fit.fits ? fit.slotMinutes : undefined,
    replaceWith: replaceWith.length > 0 ? replaceWith : undefined,
    heart: known && hasHeartSteps(known) ? true : undefined,
  })
}

function plannedZone({ activity, zoneId }: ScheduledWorkout): PowerZoneNumber | undefined {
  return activity === 'cycling' ? trainingZoneById(zoneId)?.zone : undefined
}

function plannedStatus(row: ScheduledWorkout, today: Day, ridesOfDay: number): PlannedItem['status'] {
  if (row.status === 'skipped') return 'skipped'
  if (isSupersededByRide(row, today, ridesOfDay)) return 'rodeOther'
  return row.date < today ? 'missed' : 'planned'
}

/** Whether the rider rode something else on the day of a planned ride. */
function isSupersededByRide(row: ScheduledWorkout, today: Day, ridesOfDay: number): boolean {
  return row.status === 'planned' && row.activity === 'cycling' && row.date < today && ridesOfDay > 0
}
