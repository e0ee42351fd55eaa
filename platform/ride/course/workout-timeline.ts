import { countUpTo } from '#core/base/sorted.ts'
import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { perSecondTargetWatts, stepStarts } from '#core/training/workouts/workout-targets.ts'

/** A workout laid out in seconds, worked out once for a list of steps. */
export interface WorkoutTimeline {
  readonly steps: readonly WorkoutStep[]
  readonly starts: readonly number[]
  readonly total: number
  readonly ftpWatts: number
  /** The planned power of every second; none while riding free. */
  readonly watts: readonly (number | undefined)[]
}

export interface WorkoutPosition {
  readonly stepIndex: number
  readonly step: WorkoutStep
  readonly secondInStep: number
  readonly secondsLeft: number
}

export function layOutWorkout(steps: readonly WorkoutStep[], ftpWatts: number): WorkoutTimeline {
  return { steps, ...stepStarts(steps), ftpWatts, watts: perSecondTargetWatts(steps, ftpWatts) }
}

/** Nothing once the last step is over. */
export function positionAt(timeline: WorkoutTimeline, elapsed: number): WorkoutPosition | undefined {
  if (elapsed >= timeline.total) return undefined
  const stepIndex = countUpTo(timeline.starts, elapsed) - 1
  const start = timeline.starts[stepIndex]
  const step = timeline.steps[stepIndex]
  if (start === undefined || !step) return undefined
  const end = timeline.starts[stepIndex + 1] ?? timeline.total
  return { stepIndex, step, secondInStep: elapsed - start, secondsLeft: end - elapsed }
}
