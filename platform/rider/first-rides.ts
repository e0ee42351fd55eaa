import type { EntityId } from '#core/base/ids.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import type { Workout } from '#core/contract/records/workout-records.ts'
import { secondsOf } from '#core/training/rides/seconds-of.ts'
import { firstRideNames } from '#core/workouts/first-rides.ts'
import { trimToTotal } from '#core/workouts/trim-workout.ts'
import type { AccountAccess } from '../account-access.ts'

/** One length of the rider's first ride. */
export interface FirstRide {
  readonly minutes: number
  /** The workout that it is taken from. */
  readonly name: string
  /** Cut from a longer workout. */
  readonly short: boolean
  readonly workout: Workout
}

type Workouts = Pick<AccountAccess['workouts'], 'list' | 'get'>

const shelvesId: EntityId = 'wo_00VYA12XjeBbC8i3bbES'
const longestFallbackSeconds = 4500

/** Easy, steady rides of 20, 30 and 45 minutes, as far as the library has them. */
export async function findFirstRides(workouts: Workouts): Promise<readonly FirstRide[]> {
  const [dusting, shelves] = await Promise.all([
    workoutNamed(workouts, firstRideNames.half),
    workouts
      .get(shelvesId)
      .catch(() => undefined)
      .then((found) => found ?? workoutNamed(workouts, firstRideNames.long)),
  ])
  const source = dusting ?? shelves
  if (!source) return ridesOf(await easiestWorkout(workouts))
  return [
    { ...cut(source, 20), short: true },
    cut(source, 30),
    ...(shelves ? [{ ...cut(shelves, 45), short: false }] : []),
  ]
}

/** The whole ramp test, when the library has one. */
export async function findRampTest(workouts: Workouts): Promise<readonly FirstRide[]> {
  const { items } = await workouts.list({ test: 'ramp', limit: 1 })
  const workout = items[0] && (await workouts.get(items[0].id))
  if (!workout) return []
  return [{ minutes: Math.round(workout.durationSeconds / 60), name: workout.name, short: false, workout }]
}

/** The length nearest to the rider's usual day; of two as near, the shorter. */
export function nearestRide(rides: readonly FirstRide[], usualMinutes = 30): FirstRide | undefined {
  const distance = ({ minutes }: FirstRide) => Math.abs(minutes - usualMinutes)
  return [...rides].sort((a, b) => distance(a) - distance(b) || a.minutes - b.minutes)[0]
}

async function workoutNamed(workouts: Workouts, name: string): Promise<Workout | undefined> {
  try {
    const { items } = await workouts.list({ search: name, limit: 5 })
    const found = items.find((item) => item.name === name)
    return found && (await workouts.get(found.id))
  } catch {
    // another ride does as well
    return undefined
  }
}

async function easiestWorkout(workouts: Workouts): Promise<Workout | undefined> {
  const { items } = await workouts.list({ maxSeconds: longestFallbackSeconds, limit: 50 })
  const byEffort = (a: WorkoutSummary, b: WorkoutSummary) =>
    a.dominantZone - b.dominantZone || a.load - b.load
  const [easiest] = items.filter(({ test, load }) => !test && load > 0).sort(byEffort)
  return easiest && workouts.get(easiest.id)
}

function ridesOf(workout: Workout | undefined): readonly FirstRide[] {
  if (!workout) return []
  const lengths = [20, 30, 45].filter((minutes) => minutes === 20 || workout.durationSeconds >= minutes * 60)
  return lengths.map((minutes) => cut(workout, minutes))
}

function cut(workout: Workout, minutes: number): FirstRide {
  const seconds = minutes * 60
  const short = workout.durationSeconds > seconds
  const steps = short ? trimToTotal(workout.steps, seconds) : workout.steps
  const shown = short ? { ...workout, steps, durationSeconds: secondsOf(steps) } : workout
  return { minutes, name: workout.name, short, workout: shown }
}
