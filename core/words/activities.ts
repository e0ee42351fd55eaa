import type { ScheduledWorkout } from '../contract/records/calendar-records.ts'
import type { PlanItem } from '../contract/records/plan-records.ts'
import type { PowerZoneNumber } from '../training/zones.ts'
import { trainingZoneById } from '../workouts/catalog-zones.ts'
import { lowerFirst } from './phrases.ts'
import { zoneName } from './zones.ts'

interface ActivityLabel {
  readonly label: string
  readonly zone?: PowerZoneNumber
}

/** What an entry of the calendar asks for: its kind of training, or the sport when that is another. */
export function plannedActivityLabel(entry: Pick<ScheduledWorkout, 'activity' | 'zoneId'>): ActivityLabel {
  if (entry.activity === 'running') return { label: 'Run' }
  if (entry.activity === 'swimming') return { label: 'Swim' }
  const kind = trainingZoneById(entry.zoneId)
  return kind ? { label: kind.name, zone: kind.zone } : { label: 'Ride' }
}

/** `an endurance ride`, from the name of a kind of training. */
export function rideWithArticle(name: string): string {
  const word = lowerFirst(name)
  return `${/^[aeiou]/i.test(word) ? 'an' : 'a'} ${word} ride`
}

/** As `plannedActivityLabel`, for an entry of a plan in the library: its workout knows its zone best. */
export function rideActivityLabel(item: Pick<PlanItem, 'activity' | 'zoneId' | 'workout'>): ActivityLabel {
  const { activity, workout } = item
  return activity === 'cycling' && workout
    ? { label: zoneName(workout.dominantZone), zone: workout.dominantZone }
    : plannedActivityLabel(item)
}
