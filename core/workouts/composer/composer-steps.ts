import { clamp, meanOfValues } from '../../base/statistics.ts'
import { customWorkoutLimits } from '../../contract/records/limits.ts'
import type { StepGroup, WorkoutStep } from '../../contract/records/workout-records.ts'
import { secondsOf } from '../../training/rides/seconds-of.ts'
import { stepPcts } from '../../training/workouts/workout-targets.ts'

/** The composer builds power steps only. */
export type ComposedStep = Extract<WorkoutStep, { kind: 'steady' | 'ramp' }>

export const easyPct = 40

export function steadyStep(seconds: number, pct: number, group?: StepGroup): ComposedStep {
  return { kind: 'steady', seconds, pct, ...(group ? { group } : {}) }
}

export function rampStep(seconds: number, fromPct: number, toPct: number, group?: StepGroup): ComposedStep {
  return { kind: 'ramp', seconds, fromPct, toPct, ...(group ? { group } : {}) }
}

/** As a rider's own workout may have it: what is composed is saved as one. */
export function rideable(step: ComposedStep): ComposedStep {
  const seconds = rideableSeconds(step.seconds)
  return step.kind === 'steady'
    ? { ...step, seconds, pct: rideablePct(step.pct) }
    : { ...step, seconds, fromPct: rideablePct(step.fromPct), toPct: rideablePct(step.toPct) }
}

export function rideableSeconds(seconds: number): number {
  return Math.max(customWorkoutLimits.minStepSeconds, Math.round(seconds))
}

export function rideablePct(pct: number): number {
  return clamp(pct, customWorkoutLimits.minPct, customWorkoutLimits.maxPct)
}

export function topPct(step: ComposedStep): number {
  return Math.max(...stepPcts(step))
}

export function lowestPct(step: ComposedStep): number {
  return Math.min(...stepPcts(step))
}

export function meanPct(step: ComposedStep): number {
  return meanOfValues(stepPcts(step))
}

/** The mean percent in which hard seconds count for more. */
export function weightedPct(steps: readonly ComposedStep[]): number {
  const seconds = secondsOf(steps)
  if (seconds === 0) return 0
  return (steps.reduce((sum, step) => sum + step.seconds * meanPct(step) ** 4, 0) / seconds) ** 0.25
}
