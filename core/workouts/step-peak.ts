import type { WorkoutStep } from '../contract/records/workout-records.ts'

/** The highest percent of FTP that a step reaches; nothing while riding free. */
export function stepPeakPct(step: WorkoutStep): number | undefined {
  switch (step.kind) {
    case 'steady':
      return step.pct
    case 'ramp':
      return Math.max(step.fromPct, step.toPct)
    case 'heart':
      return step.planPct
    case 'free':
      return undefined
  }
}
