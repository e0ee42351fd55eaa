import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { stepSeconds } from './workout-targets.ts'

type RampStep = Extract<WorkoutStep, { kind: 'ramp' }>

interface MergedSteps {
  readonly steps: readonly WorkoutStep[]
  /** For each step as it was, the place of the merged step that it went into. */
  readonly indexOf: readonly number[]
}

export function mergeAdjacentSteps(steps: readonly WorkoutStep[]): MergedSteps {
  const merged: WorkoutStep[] = []
  const indexOf = steps.map((step) => {
    const last = merged.at(-1)
    const both = last && mergeStepPair(last, step)
    if (both) merged[merged.length - 1] = both
    else merged.push(step)
    return merged.length - 1
  })
  return { steps: merged, indexOf }
}

/** One step that rides exactly like the two, or nothing when there is none. */
export function mergeStepPair(a: WorkoutStep, b: WorkoutStep): WorkoutStep | undefined {
  const seconds = stepSeconds(a) + stepSeconds(b)
  if (a.kind === 'free' && b.kind === 'free') return { kind: 'free', seconds }
  if (a.kind === 'free' || b.kind === 'free' || a.cadenceRpm !== b.cadenceRpm) return undefined
  if (a.kind === 'steady' && b.kind === 'steady') return a.pct === b.pct ? { ...a, seconds } : undefined
  if (a.kind === 'ramp' && b.kind === 'ramp') {
    return isOneSlope(a, b) ? { ...a, seconds, toPct: b.toPct } : undefined
  }
  if (a.kind === 'heart' && b.kind === 'heart') {
    const isSame =
      a.pct === b.pct && a.planPct === b.planPct && a.floorPct === b.floorPct && a.ceilingPct === b.ceilingPct
    return isSame ? { ...a, seconds } : undefined
  }
  return undefined
}

function isOneSlope(a: RampStep, b: RampStep): boolean {
  return Math.abs(a.toPct - b.fromPct) < 0.01 && Math.abs(slopeOf(a) - slopeOf(b)) < 0.0001
}

function slopeOf(ramp: RampStep): number {
  return (ramp.toPct - ramp.fromPct) / Math.max(1, stepSeconds(ramp))
}
