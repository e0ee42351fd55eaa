import { isSameData } from '../../base/same-data.ts'
import type { RideSample } from '../../contract/records/ride-records.ts'
import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { mergeAdjacentSteps } from './step-merging.ts'
import { stepStarts } from './workout-targets.ts'

/** Where a sample stands in its workout. */
export interface WorkoutPlace {
  readonly stepIndex?: number | undefined
  readonly second: number
}

/**
 * The second of the workout that a sample stands at when it names none: the next one within a step, the
 * start of a step just entered. So only a jump has to be stored.
 */
export function impliedWorkoutSecond(
  stepIndex: number | undefined,
  previous: WorkoutPlace | undefined,
  starts: readonly number[],
): number {
  if (previous && (previous.stepIndex ?? 0) === (stepIndex ?? 0)) return previous.second + 1
  return starts[stepIndex ?? 0] ?? 0
}

export function sampleWorkoutSeconds(
  samples: readonly RideSample[],
  steps: readonly WorkoutStep[],
): number[] {
  const { starts } = stepStarts(steps)
  let previous: WorkoutPlace | undefined
  return samples.map(({ stepIndex, workoutSecond }) => {
    const second = workoutSecond ?? impliedWorkoutSecond(stepIndex, previous, starts)
    previous = { stepIndex, second }
    return second
  })
}

/** The workout with equal neighbouring steps as one, and the samples pointing into those. */
export function compactWorkoutSteps(
  steps: readonly WorkoutStep[],
  samples: readonly RideSample[],
): { steps: WorkoutStep[]; samples: RideSample[] } {
  const merged = mergeAdjacentSteps(steps)
  if (merged.steps.length === steps.length) return { steps: [...steps], samples: [...samples] }
  const seconds = sampleWorkoutSeconds(samples, steps)
  const { starts } = stepStarts(merged.steps)
  let previous: WorkoutPlace | undefined
  const rewritten = samples.map((sample, index) => {
    const { workoutSecond: _, ...rest } = sample
    const stepIndex =
      sample.stepIndex === undefined ? undefined : (merged.indexOf[sample.stepIndex] ?? sample.stepIndex)
    const second = seconds[index]!
    const isImplied = second === impliedWorkoutSecond(stepIndex, previous, starts)
    previous = { stepIndex, second }
    return {
      ...rest,
      ...(stepIndex === undefined ? {} : { stepIndex }),
      ...(isImplied ? {} : { workoutSecond: second }),
    }
  })
  return { steps: [...merged.steps], samples: rewritten }
}

/**
 * What earlier versions stored of a ride that had been away on the server, as it belongs together: either its steps or
 * its samples alone may have come back with equal neighbouring steps as one. The workout tells how it was ridden.
 */
export function matchStoredSteps(
  steps: readonly WorkoutStep[],
  samples: readonly RideSample[],
  workout: readonly WorkoutStep[] | undefined,
): { steps: readonly WorkoutStep[]; samples: readonly RideSample[] } {
  if (standInSteps(samples, steps)) return compactWorkoutSteps(steps, samples)
  const merged = mergeAdjacentSteps(steps).steps
  if (standInSteps(samples, merged)) return { steps: merged, samples }
  const isOfWorkout = workout && isSameData(mergeAdjacentSteps(workout).steps, merged)
  return compactWorkoutSteps(isOfWorkout && standInSteps(samples, workout) ? workout : steps, samples)
}

/** A second may be counted on either side of a step's end. */
const slackSeconds = 5

function standInSteps(samples: readonly RideSample[], steps: readonly WorkoutStep[]): boolean {
  const { starts } = stepStarts(steps)
  const seconds = sampleWorkoutSeconds(samples, steps)
  return samples.every(({ stepIndex = 0 }, index) => {
    const end = starts[stepIndex + 1] ?? Number.POSITIVE_INFINITY
    return stepIndex < steps.length && seconds[index]! <= end + slackSeconds
  })
}
