import { present } from '../base/present.ts'
import type { ScheduledWorkout } from '../contract/records/calendar-records.ts'
import type { PlanItem } from '../contract/records/plan-records.ts'
import type { Ride } from '../contract/records/ride-records.ts'
import type { WorkoutTest } from '../contract/records/workout-records.ts'
import type { PowerZoneNumber } from '../training/zones.ts'
import { trainingZoneById } from '../workouts/catalog-zones.ts'
import { lowerFirst } from './phrases.ts'
import { zoneName } from './zones.ts'

interface ActivityLabel {
  readonly label: string
  readonly zone?: PowerZoneNumber
}

type PlannedActivity = Pick<ScheduledWorkout, 'activity' | 'zoneId' | 'test'>

const testWords: Readonly<Record<WorkoutTest, { readonly label: string; readonly phrase: string }>> = {
  ramp: { label: 'FTP test', phrase: 'ramp test' },
  heart: { label: 'Heart rate test', phrase: 'heart rate test' },
}

/** What an entry of the calendar asks for: its kind of training, or the sport when that is another. */
export function plannedActivityLabel(entry: PlannedActivity): ActivityLabel {
  if (entry.activity === 'running') return { label: 'Run' }
  if (entry.activity === 'swimming') return { label: 'Swim' }
  const kind = trainingZoneById(entry.zoneId)
  const label = entry.test ? testWords[entry.test].label : kind?.name
  return present({ label: label ?? 'Ride', zone: kind?.zone })
}

/** What a ride was: a test goes through many zones. */
export function riddenLabel({ test }: Pick<Ride, 'test'>, zone: PowerZoneNumber): string {
  return test ? testWords[test.kind].label : zoneName(zone)
}

/** What an entry asks for, in a sentence: `threshold`, `ramp test`, `run` or `ride`. */
export function plannedKindPhrase(entry: PlannedActivity): string {
  return entry.test ? testWords[entry.test].phrase : lowerFirst(plannedActivityLabel(entry).label)
}

/** `threshold ride`, `ramp test`, `run` or `ride` */
export function ridePhrase(entry: PlannedActivity): string {
  const kind = plannedKindPhrase(entry)
  return entry.test || plannedActivityLabel(entry).zone === undefined ? kind : `${kind} ride`
}

/** `an endurance ride` */
export function ridePhraseWithArticle(entry: PlannedActivity): string {
  const phrase = ridePhrase(entry)
  return `${/^[aeiou]/i.test(phrase) ? 'an' : 'a'} ${phrase}`
}

/** As `plannedActivityLabel`, for an entry of a plan in the library: its workout knows its zone best. */
export function rideActivityLabel(item: Pick<PlanItem, 'activity' | 'zoneId' | 'workout'>): ActivityLabel {
  const { activity, workout } = item
  return activity === 'cycling' && workout && !workout.test
    ? { label: zoneName(workout.dominantZone), zone: workout.dominantZone }
    : plannedActivityLabel(present({ ...item, test: workout?.test }))
}
