import { clamp } from '../../base/statistics.ts'
import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { wattsOfPct } from '../workouts/workout-targets.ts'

export type HeartStep = Extract<WorkoutStep, { kind: 'heart' }>

/** What one heart-rate step holds, and the power it may use for that. */
export interface HeartStepSetup {
  readonly targetBpm: number
  readonly floorWatts: number
  readonly ceilingWatts: number
  readonly startWatts: number
}

/** The power at which an earlier step held a heart rate. */
export interface HeartHoldPoint {
  readonly watts: number
  readonly bpm: number
}

export const defaultBpmPerWatt = 0.5

const bandLimitsPct = { min: 40, max: 105 } as const
const bandBelowPlanPct = 25
const bandAbovePlanPct = 15

export function hasHeartSteps(steps: readonly WorkoutStep[]): boolean {
  return steps.some((step) => step.kind === 'heart')
}

export function heartStepPlan(options: {
  readonly step: HeartStep
  readonly ftpWatts: number
  readonly maxHeartRateBpm: number
  readonly targetBpm?: number | undefined
  readonly previous?: HeartHoldPoint | undefined
  readonly bpmPerWatt?: number
}): HeartStepSetup {
  const { step, ftpWatts, previous, bpmPerWatt = defaultBpmPerWatt } = options
  const { planWatts, ...band } = heartStepPower(step, ftpWatts)
  const targetBpm = options.targetBpm ?? Math.round((step.pct * options.maxHeartRateBpm) / 100)
  const startWatts = heartStartWatts({ ...band, planWatts, previous, targetBpm, bpmPerWatt })
  return { targetBpm, ...band, startWatts }
}

/** What the step is planned at, and how far its power may go. */
export function heartStepPower(step: HeartStep, ftpWatts: number) {
  const wattsOf = (pct: number) => wattsOfPct(pct, ftpWatts)
  const { floorPct, ceilingPct } = heartStepBounds(step)
  return {
    planWatts: wattsOf(step.planPct),
    floorWatts: wattsOf(floorPct),
    ceilingWatts: wattsOf(ceilingPct),
  }
}

/** The power band of a step in percent of FTP. */
export function heartStepBounds(step: HeartStep): { floorPct: number; ceilingPct: number } {
  const within = (pct: number) => clamp(pct, bandLimitsPct.min, bandLimitsPct.max)
  const floorPct = within(step.floorPct ?? step.planPct - bandBelowPlanPct)
  const ceilingPct = within(step.ceilingPct ?? step.planPct + bandAbovePlanPct)
  return { floorPct, ceilingPct: Math.max(floorPct, ceilingPct) }
}

/** Starts where an earlier step says that the heart rate will land on the target, else at the plan's power. */
export function heartStartWatts(options: {
  readonly planWatts: number
  readonly previous?: HeartHoldPoint | undefined
  readonly targetBpm: number
  readonly bpmPerWatt: number
  readonly floorWatts: number
  readonly ceilingWatts: number
}): number {
  const { planWatts, previous, targetBpm, bpmPerWatt, floorWatts, ceilingWatts } = options
  const watts = previous ? previous.watts + (targetBpm - previous.bpm) / bpmPerWatt : planWatts
  return Math.round(clamp(watts, floorWatts, ceilingWatts))
}
