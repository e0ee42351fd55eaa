import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { zoneOfPct } from '../zones.ts'
import { stepMeanPct, wattsOfPct } from './workout-targets.ts'

/**
 * The power at which most of a workout is ridden: the mean of the steps in the zone that it stays in longest. An
 * easy ride often rolls, and its longest single step is then the warm-up. Nothing where most is ridden free.
 */
export function mainStepWatts(
  steps: readonly WorkoutStep[],
  ftpWatts: number | undefined,
): number | undefined {
  const byZone = new Map<number | undefined, { seconds: number; pctSeconds: number }>()
  for (const step of steps) {
    const pct = stepMeanPct(step)
    const zone = pct === undefined ? undefined : zoneOfPct(pct)
    const { seconds, pctSeconds } = byZone.get(zone) ?? { seconds: 0, pctSeconds: 0 }
    byZone.set(zone, {
      seconds: seconds + step.seconds,
      pctSeconds: pctSeconds + (pct ?? 0) * step.seconds,
    })
  }
  const [longest] = [...byZone].sort(([, a], [, b]) => b.seconds - a.seconds)
  if (!longest || longest[0] === undefined || !ftpWatts) return undefined
  const { seconds, pctSeconds } = longest[1]
  return wattsOfPct(pctSeconds / seconds, ftpWatts)
}
