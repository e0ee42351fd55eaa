import { customWorkoutLimits, stepLimits } from '../../contract/records/limits.ts'

/** What a rider's own workout must keep while it is edited. */
export const editorLimits = {
  ...customWorkoutLimits,
  ...stepLimits,
  /** Step lengths are edited in steps of this many seconds. */
  secondsSnap: 5,
} as const
