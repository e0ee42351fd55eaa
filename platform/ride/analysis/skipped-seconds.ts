import type { RideSample } from '#core/contract/records/ride-records.ts'
import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { stepSeconds } from '#core/training/workouts/workout-targets.ts'

/** How many seconds of its workout a ride left out; what came after an early end does not count. */
export function skippedWorkoutSeconds(
  steps: readonly WorkoutStep[],
  samples: readonly RideSample[],
  endedEarly: boolean,
): number {
  const lastStep = samples.at(-1)?.stepIndex ?? 0
  if (samples.length === 0) return 0
  const ridden = new Map<number, number>()
  for (const { stepIndex = 0 } of samples) ridden.set(stepIndex, (ridden.get(stepIndex) ?? 0) + 1)
  return steps.reduce((skipped, step, index) => {
    if (endedEarly && index >= lastStep) return skipped
    return skipped + Math.max(0, stepSeconds(step) - (ridden.get(index) ?? 0))
  }, 0)
}
