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
  const stepIndex = lastAtOrBefore(timeline.starts, elapsed)
  const start = timeline.starts[stepIndex]
  const step = timeline.steps[stepIndex]
  if (start === undefined || !step) return undefined
  const end = timeline.starts[stepIndex + 1] ?? timeline.total
  return { stepIndex, step, secondInStep: elapsed - start, secondsLeft: end - elapsed }
}

/** The index of the last of some ascending seconds that has come, or -1. */
export function lastAtOrBefore(seconds: readonly number[], second: number): number {
  let low = 0
  let high = seconds.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (seconds[middle]! <= second) low = middle + 1
    else high = middle
  }
  return low - 1
}
