import { sumOfValues } from '../../base/statistics.ts'
import { type PowerZoneNumber, powerZones } from '../zones.ts'
import type { WorkoutMetrics } from './workout-metrics.ts'

const hardZones = powerZones.filter(({ zone }) => zone >= 4)
/** Openers of a few seconds take less, all together. */
const leastSeconds = 120

/** The hardest zone of a workout's hard efforts, however easy it is as a whole. */
export function hardZoneOf({
  secondsInZone,
}: Pick<WorkoutMetrics, 'secondsInZone'>): PowerZoneNumber | undefined {
  return hardZones.findLast(({ zone }) => sumOfValues(secondsInZone.slice(zone - 1)) >= leastSeconds)?.zone
}
