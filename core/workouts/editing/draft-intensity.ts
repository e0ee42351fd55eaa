/*
 * Edits the targets of the selected steps: power, ramp ends, cadence and the heart target. The
 * edits hand changeSteps a function from one step to its successor, and the power of steady steps
 * and ramps goes through `limited`, which clamps and rounds it to two decimals. The two functions
 * that begin with `allowed` change nothing and only tell how much of a shift has room. A caller
 * that wants a selection to keep its shape needs that answer first, because the shifting functions
 * clamp each target by itself.
 */
import { clamp, roundTo } from '../../base/statistics.ts'
import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { heartStepBounds } from '../../training/heart/heart-step-setup.ts'
import { stepPcts } from '../../training/workouts/workout-targets.ts'
import { editorLimits } from './editor-limits.ts'
import { changeSteps, selectedIndices, type WorkoutDraft } from './workout-draft.ts'

export type RampEnd = 'from' | 'to'
type Limits = { readonly min: number; readonly max: number }
type RampStep = Extract<WorkoutStep, { kind: 'ramp' }>
type SteadyStep = Extract<WorkoutStep, { kind: 'steady' }>

const powerLimits: Limits = { min: editorLimits.minPct, max: editorLimits.maxPct }

/** The percent of FTP that a step is edited by. */
export function stepPowerPct(step: WorkoutStep): number | undefined {
  return stepPcts(step)[0]
}

/** The percent of FTP that a step begins or ends at. */
export function stepEndPct(step: WorkoutStep, end: RampEnd): number {
  // A step with a single target gives the same value for both ends, and one without targets gives
  // 0.
  return stepPcts(step).at(end === 'from' ? 0 : -1) ?? 0
}

/**
 * Heart steps are moved by their planPct, which has its own range; the other kinds share the power
 * range.
 */
export function pctLimitsOf(step: WorkoutStep): Limits {
  return step.kind === 'heart' ? editorLimits.planPct : powerLimits
}

/**
 * A delta of 0 still matters here: draftWithinLimits passes it to pull targets from elsewhere into
 * their limits, so it must not return early.
 */
export function shiftStepIntensity(step: WorkoutStep, delta: number): WorkoutStep {
  const shifted = (pct: number) => limited(pct + delta, pctLimitsOf(step))
  switch (step.kind) {
    case 'steady':
      return { ...step, pct: shifted(step.pct) }
    case 'ramp':
      // Both ends are limited separately, so a shift beyond what allowedIntensityShift grants
      // changes the slope: 50 to 80 shifted by 140 under a maximum of 200 becomes 190 to 200.
      return { ...step, fromPct: shifted(step.fromPct), toPct: shifted(step.toPct) }
    case 'heart': {
      const planPct = shifted(step.planPct)
      if (planPct === step.planPct) return step
      // the usual band follows the plan by itself, and comes back whole from where it met a limit
      if (step.floorPct === undefined && step.ceilingPct === undefined) return { ...step, planPct }
      // a band of its own moves along, as far as it may
      const moved = planPct - step.planPct
      // Resolving the band first gives both edges a value to move from, even if the step stores
      // only one. The move is what the plan really made: a plan of 100 shifted by 10 stops at 105,
      // so a band of 75 to 105 moves by 5 and its ceiling is held at 105.
      const band = heartStepBounds(step)
      const bounds = heartStepBounds({
        ...step,
        planPct,
        floorPct: band.floorPct + moved,
        ceilingPct: band.ceilingPct + moved,
      })
      return {
        ...step,
        planPct,
        floorPct: roundTo(bounds.floorPct, 2),
        ceilingPct: roundTo(bounds.ceilingPct, 2),
      }
    }
    case 'free':
      return step
  }
}

/**
 * Zero hands back the same draft, so here, unlike in shiftStepIntensity, targets outside the
 * limits stay as they are.
 */
export function shiftIntensityBy(
  draft: WorkoutDraft,
  selection: readonly number[],
  delta: number,
): WorkoutDraft {
  return delta === 0 ? draft : changeSteps(draft, selection, (step) => shiftStepIntensity(step, delta))
}

/** How far the selection can shift before one of its targets meets a limit. */
export function allowedIntensityShift(
  draft: WorkoutDraft,
  selection: readonly number[],
  delta: number,
): number {
  const targets = selectedIndices(draft, selection).flatMap((index) => {
    const step = draft.steps[index]!
    return stepPcts(step).map((pct) => ({ pct, limits: pctLimitsOf(step) }))
  })
  return allowedShift(targets, delta)
}

/** A ramp starts at the value and keeps its slope. */
export function setIntensityTo(
  draft: WorkoutDraft,
  selection: readonly number[],
  value: number,
): WorkoutDraft {
  return changeSteps(draft, selection, (step) => {
    const { min, max } = pctLimitsOf(step)
    const pct = stepPowerPct(step)
    return pct === undefined ? step : shiftStepIntensity(step, clamp(value, min, max) - pct)
  })
}

/**
 * Touches real ramps only: a steady step is not tilted, and a ramp whose ends become equal stays a
 * ramp.
 */
export function setRampEndTo(
  draft: WorkoutDraft,
  selection: readonly number[],
  end: RampEnd,
  value: number,
): WorkoutDraft {
  return changeSteps(draft, selection, (step) =>
    step.kind === 'ramp' ? withRampEnd(step, end, limited(value, powerLimits)) : step,
  )
}

export function allowedRampEndShift(
  draft: WorkoutDraft,
  selection: readonly number[],
  end: RampEnd,
  delta: number,
): number {
  const targets = selectedIndices(draft, selection).flatMap((index) => {
    const ramp = rampOf(draft.steps[index]!)
    // Steady steps count as level ramps, because shiftRampEndBy would tilt them; heart and free
    // steps have no say.
    return ramp ? [{ pct: stepEndPct(ramp, end), limits: powerLimits }] : []
  })
  return allowedShift(targets, delta)
}

/** A steady step becomes a ramp, and a ramp that has become level a steady step. */
export function shiftRampEndBy(
  draft: WorkoutDraft,
  selection: readonly number[],
  end: RampEnd,
  delta: number,
): WorkoutDraft {
  if (delta === 0) return draft
  return changeSteps(draft, selection, (step) => {
    const ramp = rampOf(step)
    if (!ramp) return step
    const shifted = withRampEnd(ramp, end, limited(stepEndPct(ramp, end) + delta, powerLimits))
    return shifted.fromPct === shifted.toPct ? steadyOf(shifted) : shifted
  })
}

export function flattenRamps(draft: WorkoutDraft, selection: readonly number[]): WorkoutDraft {
  return changeSteps(draft, selection, (step) => (step.kind === 'ramp' ? steadyOf(step) : step))
}

/**
 * The old cadence is taken out of the step first, so that undefined removes the field instead of
 * storing an empty one.
 */
export function setStepsCadence(
  draft: WorkoutDraft,
  selection: readonly number[],
  rpm: number | undefined,
): WorkoutDraft {
  return changeSteps(draft, selection, (step) => {
    if (step.kind === 'free') return step
    const { cadenceRpm: _before, ...rest } = step
    const { min, max } = editorLimits.cadenceRpm
    return rpm === undefined ? rest : { ...rest, cadenceRpm: Math.round(clamp(rpm, min, max)) }
  })
}

export function setHeartPct(draft: WorkoutDraft, selection: readonly number[], pct: number): WorkoutDraft {
  const { min, max } = editorLimits.heartPct
  return changeSteps(draft, selection, (step) =>
    step.kind === 'heart' ? { ...step, pct: Math.round(clamp(pct, min, max)) } : step,
  )
}

/**
 * The target with the least room decides for all: 190 and 80 under a maximum of 200 allow 10 of a
 * wanted 20. A target already past its limit has negative room, which counts as none. Zero is
 * returned by itself because a negative sign times 0 would give -0.
 */
function allowedShift(
  targets: readonly { readonly pct: number; readonly limits: Limits }[],
  delta: number,
): number {
  if (targets.length === 0 || delta === 0) return 0
  const rooms = targets.map(({ pct, limits }) => (delta > 0 ? limits.max - pct : pct - limits.min))
  const size = Math.max(0, Math.min(Math.abs(delta), ...rooms))
  return size === 0 ? 0 : roundTo(Math.sign(delta) * size, 2)
}

function limited(pct: number, { min, max }: Limits): number {
  return roundTo(clamp(pct, min, max), 2)
}

function withRampEnd(ramp: RampStep, end: RampEnd, pct: number): RampStep {
  return end === 'from' ? { ...ramp, fromPct: pct } : { ...ramp, toPct: pct }
}

function rampOf(step: WorkoutStep): RampStep | undefined {
  if (step.kind === 'ramp') return step
  if (step.kind !== 'steady') return undefined
  const { pct, ...rest } = step
  return { ...rest, kind: 'ramp', fromPct: pct, toPct: pct }
}

/**
 * The starting value wins, so a ramp from 60 to 70 becomes steady at 60. Cadence and the other
 * shared fields stay.
 */
function steadyOf({ fromPct, toPct: _end, ...rest }: RampStep): SteadyStep {
  return { ...rest, kind: 'steady', pct: fromPct }
}
