import { sumOfValues } from '../../base/statistics.ts'
import type { WorkoutMetrics } from './workout-metrics.ts'

const weights = { length: 1, intensity: 6, load: 0.5, zoneMix: 0.8, dominantZone: 0.3 } as const

/** How far a workout lies from the target of a swap; 0 for one that is exactly what was asked. */
export function workoutDistance(
  candidate: WorkoutMetrics,
  planned: WorkoutMetrics,
  target: { readonly seconds: number; readonly intensity: number },
): number {
  const intensityRatio = planned.effort > 0 ? target.intensity / planned.effort : 1
  const targetLoad = planned.load * (target.seconds / planned.durationSeconds) * intensityRatio ** 2
  const plannedShares = zoneShares(planned)
  const zoneMix =
    zoneShares(candidate).reduce((sum, share, zone) => sum + Math.abs(share - plannedShares[zone]!), 0) / 2
  return (
    weights.length * Math.abs(Math.log(candidate.durationSeconds / target.seconds)) +
    weights.intensity * Math.abs(candidate.effort - target.intensity) +
    weights.load * Math.abs(Math.log((candidate.load + 1) / (targetLoad + 1))) +
    weights.zoneMix * zoneMix +
    weights.dominantZone * Math.abs(candidate.dominantZone - planned.dominantZone)
  )
}

function zoneShares({ secondsInZone }: Pick<WorkoutMetrics, 'secondsInZone'>): number[] {
  const total = sumOfValues(secondsInZone)
  return secondsInZone.map((seconds) => (total === 0 ? 0 : seconds / total))
}
