import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { stepMeanPct } from './workout-targets.ts'

/** The power at which most of a workout is ridden: that of its longest step. Nothing for one without a target. */
export function mainStepWatts(
  steps: readonly WorkoutStep[],
  ftpWatts: number | undefined,
): number | undefined {
  const longest = steps.reduce<WorkoutStep | undefined>(
    (found, step) => (found && found.seconds >= step.seconds ? found : step),
    undefined,
  )
  const pct = longest && stepMeanPct(longest)
  return pct !== undefined && ftpWatts ? Math.round((pct / 100) * ftpWatts) : undefined
}
