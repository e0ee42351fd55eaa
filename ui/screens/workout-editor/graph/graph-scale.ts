import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { stepPeakPct } from '#core/training/workouts/workout-targets.ts'
import { profileScale } from '../../../parts/profile/profile-scale.ts'

const usualPct = 175

/** The percentage of FTP at the top: the same for most workouts, so that it leaves room to raise a step. */
export function graphScale(steps: readonly WorkoutStep[]): number {
  const isHigher = steps.some((step) => (stepPeakPct(step) ?? 0) > usualPct)
  return isHigher ? profileScale(steps) : usualPct
}
