import { formatRelativeDay } from '../../base/day-words.ts'
import type { Day } from '../../base/days.ts'
import type { PlanChangeSide } from '../../contract/records/goal-records.ts'
import { trainingZoneById } from '../../workouts/catalog-zones.ts'
import { capitalize, lowerFirst } from '../phrases.ts'

export function minutesOf({ durationSeconds }: PlanChangeSide): number | undefined {
  return durationSeconds === undefined ? undefined : Math.round(durationSeconds / 60)
}

/** `endurance`, `VO2 max` */
export function zoneWord(zoneId: string | undefined): string | undefined {
  const zone = trainingZoneById(zoneId)
  return zone && lowerFirst(zone.name)
}

/** `today's`, `Friday's` */
export function dayOwn(day: Day, today: Day): string {
  return `${formatRelativeDay(day, today)}’s`
}

/** `Today's`, at the start of a sentence. */
export function dayOwnFirst(day: Day, today: Day): string {
  return capitalize(dayOwn(day, today))
}
