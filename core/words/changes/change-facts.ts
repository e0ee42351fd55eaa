import { formatLongDate, nearDayWord } from '../../base/day-words.ts'
import type { Day } from '../../base/days.ts'
import type { PlanChangeSide } from '../../contract/records/goal-records.ts'
import { trainingZoneById } from '../../workouts/catalog-zones.ts'
import { plannedKindPhrase } from '../activities.ts'
import { capitalize, lowerFirst } from '../phrases.ts'

export function minutesOf({ durationSeconds }: PlanChangeSide): number | undefined {
  return durationSeconds === undefined ? undefined : Math.round(durationSeconds / 60)
}

/** `endurance`, `VO2 max` or `ramp test` */
export function kindWord({ zoneId, test }: PlanChangeSide): string | undefined {
  const zone = trainingZoneById(zoneId)
  return test ? plannedKindPhrase({ activity: 'cycling', test }) : zone && lowerFirst(zone.name)
}

/** `today's`, `Friday's`, `Monday 11 January's`: what is spoken of is never so far away that it needs a year. */
export function dayOwn(day: Day, today: Day): string {
  return `${nearDayWord(day, today) ?? formatLongDate(day)}’s`
}

/** `Today's`, at the start of a sentence. */
export function dayOwnFirst(day: Day, today: Day): string {
  return capitalize(dayOwn(day, today))
}
