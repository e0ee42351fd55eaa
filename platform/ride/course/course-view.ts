import { present } from '#core/base/present.ts'
import { heartHoldStatus } from '#core/training/heart/heart-step-control.ts'
import { heldHeartTarget, isHeldTargetStep } from '#core/training/heart/held-heart-target.ts'
import type { HeartTestProgress, RampTestProgress, RideSnapshot } from '../ride-snapshot.ts'
import {
  type CourseNumbers,
  coolDownSecond,
  courseTarget,
  nextStep,
  type RideCourse,
  thisStep,
} from './ride-course.ts'

type CourseView = Pick<
  RideSnapshot,
  | 'elapsed'
  | 'total'
  | 'steps'
  | 'stepIndex'
  | 'stepSecondsLeft'
  | 'thisStep'
  | 'nextStep'
  | 'targetWatts'
  | 'targetPct'
  | 'targetHeartRateBpm'
  | 'intensityPct'
  | 'heartHold'
  | 'heldTarget'
  | 'test'
>

/** What the ride screen shows of the workout and of the rider's place in it. */
export function courseView(course: RideCourse, numbers: CourseNumbers, testEffort?: number): CourseView {
  const { timeline, position, elapsed, intensityPct, held } = course
  const target = courseTarget(course)
  const step = position?.step
  const choosesTarget = held && step?.kind === 'heart' && isHeldTargetStep(step) && !numbers.heartTest
  return present({
    elapsed,
    total: timeline.total,
    steps: timeline.steps,
    stepIndex: position?.stepIndex,
    stepSecondsLeft: position?.secondsLeft ?? 0,
    thisStep: thisStep(course),
    nextStep: nextStep(course, numbers),
    targetWatts: target.watts,
    targetPct: target.pct,
    targetHeartRateBpm: target.bpm,
    intensityPct,
    heartHold: held && heartHoldStatus(held.state, held.setup),
    heldTarget: choosesTarget ? heldHeartTarget(numbers.maxHeartRateBpm ?? 0, numbers.heldTarget) : undefined,
    test: rampProgress(course, numbers) ?? heartProgress(course, numbers, testEffort),
  })
}

function rampProgress(course: RideCourse, numbers: CourseNumbers): RampTestProgress | undefined {
  const { rampTest } = numbers
  if (!rampTest) return undefined
  const isWarmUp = (course.position?.stepIndex ?? rampTest.warmupSteps) < rampTest.warmupSteps
  const isOver = course.elapsed >= coolDownSecond(course, numbers)
  return { kind: 'ramp', part: isWarmUp ? 'warmUp' : isOver ? 'coolDown' : 'ramp' }
}

function heartProgress(
  { position }: RideCourse,
  { heartTest }: CourseNumbers,
  effort?: number,
): HeartTestProgress | undefined {
  if (!heartTest) return undefined
  const { firstStageIndex, recoveryIndex } = heartTest
  const stepIndex = position?.stepIndex ?? -1
  const isStage = stepIndex >= firstStageIndex && stepIndex < recoveryIndex
  return {
    kind: 'heart',
    ...(isStage ? { stage: stepIndex - firstStageIndex + 1 } : {}),
    asksEffort: stepIndex === recoveryIndex && effort === undefined,
    ...(effort === undefined ? {} : { effort }),
  }
}
