import { meanOfValues } from '#core/base/statistics.ts'
import type { HeartTestLayout, HeldTargetSetting } from '#core/contract/records/checkpoint-records.ts'
import type { RideSample } from '#core/contract/records/ride-records.ts'
import {
  type HeartControlState,
  heartControlStep,
  startHeartControl,
} from '#core/training/heart/heart-step-control.ts'
import {
  type HeartHoldPoint,
  type HeartStep,
  type HeartStepSetup,
  heartStepPlan,
} from '#core/training/heart/heart-step-setup.ts'
import { heldHeartTarget, isHeldTargetStep } from '#core/training/heart/held-heart-target.ts'
import { rideRules } from '../ride-rules.ts'

/** A heart-rate step that is being held: what it aims at, and how far the control has come. */
export interface HeldStep {
  readonly setup: HeartStepSetup
  readonly state: HeartControlState
}

export interface HeldStepNumbers {
  readonly step: HeartStep
  readonly stepIndex: number
  readonly ftpWatts: number
  readonly maxHeartRateBpm: number
  readonly heldTarget: HeldTargetSetting
  readonly heartTest?: HeartTestLayout | undefined
  readonly previous?: HeartHoldPoint | undefined
}

export function startHolding(numbers: HeldStepNumbers, settleSeconds: number): HeldStep {
  const setup = planOf(numbers)
  return { setup, state: startHeartControl(setup, settleSeconds) }
}

export function holdOn({ setup, state }: HeldStep, bpm: number | undefined): HeldStep {
  return { setup, state: heartControlStep(state, setup, { bpm }) }
}

/** The rider's numbers changed: only the heart rate to hold moves with them. */
export function aimAnew({ setup, state }: HeldStep, numbers: HeldStepNumbers): HeldStep {
  return { setup: { ...setup, targetBpm: planOf(numbers).targetBpm }, state }
}

/** Where the next held step may start from; nothing while this one still settles or hears no heart rate. */
export function heldPointOf({ state }: HeldStep): HeartHoldPoint | undefined {
  const { phase, recent, watts } = state
  if (phase === 'settling' || phase === 'noHeartRate' || recent.length === 0) return undefined
  return { watts, bpm: meanOfValues(recent) }
}

/** The same for a ride that was interrupted: its last second in which a heart rate had settled on its power. */
export function heldPointIn(samples: readonly RideSample[]): HeartHoldPoint | undefined {
  const held = samples.findLast(
    (sample, index) =>
      sample.targetHeartRateBpm !== undefined &&
      sample.targetWatts !== undefined &&
      sample.heartRateBpm !== undefined &&
      samples[index - rideRules.settleOnTheMove]?.stepIndex === sample.stepIndex,
  )
  if (held?.targetWatts === undefined || held.heartRateBpm === undefined) return undefined
  return { watts: held.targetWatts, bpm: held.heartRateBpm }
}

function planOf({ heldTarget, heartTest, stepIndex, ...numbers }: HeldStepNumbers): HeartStepSetup {
  const stage = heartTest?.targetsBpm[stepIndex - heartTest.firstStageIndex]
  const held = isHeldTargetStep(numbers.step)
    ? heldHeartTarget(numbers.maxHeartRateBpm, heldTarget)
    : undefined
  return heartStepPlan({ ...numbers, targetBpm: stage ?? held?.targetBpm })
}
