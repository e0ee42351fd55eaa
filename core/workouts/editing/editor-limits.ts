import { customWorkoutLimits } from '../../contract/records/limits.ts'

/** What a rider's own workout must keep: seconds, and percent of FTP. */
export const editorLimits = {
  minStepSeconds: customWorkoutLimits.minStepSeconds,
  maxTotalSeconds: customWorkoutLimits.maxTotalSeconds,
  /** Step lengths are edited in steps of this many seconds. */
  secondsSnap: 5,
  minPct: 30,
  maxPct: 200,
  /** A heart-rate step is planned between these. */
  minPlanPct: 30,
  maxPlanPct: 105,
} as const
