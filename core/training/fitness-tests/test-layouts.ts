import { roundTo } from '../../base/statistics.ts'
import type { HeartTestLayout, RampTestLayout } from '../../contract/records/checkpoint-records.ts'
import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { stepSeconds } from '../workouts/workout-targets.ts'

type SteadyStep = Extract<WorkoutStep, { kind: 'steady' }>

/** Percent of maximum heart rate to hold, and for how long; an easy minute follows. */
export const heartTestStages = [
  { pct: 60, seconds: 360 },
  { pct: 80, seconds: 360 },
  { pct: 90, seconds: 180 },
] as const
const recoverySeconds = 60

const minRampSteps = 5
/** How far rises may differ and still be one ramp; a rise must be more than this to be one. */
const rampTolerancePct = 0.05

/** Where a heart-rate test sits among the steps, or nothing when they hold none. */
export function detectHeartTest(
  steps: readonly WorkoutStep[],
): Pick<HeartTestLayout, 'kind' | 'firstStageIndex' | 'recoveryIndex'> | undefined {
  const firstStageIndex = steps.findIndex((_, first) => {
    const recovery = steps[first + heartTestStages.length]
    return (
      (recovery?.kind === 'steady' || recovery?.kind === 'free') &&
      stepSeconds(recovery) === recoverySeconds &&
      heartTestStages.every(({ pct, seconds }, stage) => {
        const step = steps[first + stage]!
        return step.kind === 'heart' && step.pct === pct && stepSeconds(step) === seconds
      })
    )
  })
  if (firstStageIndex < 0) return undefined
  return { kind: 'heart', firstStageIndex, recoveryIndex: firstStageIndex + heartTestStages.length }
}

/** The longest run of steady steps of one length that climbs evenly, or nothing when none is a ramp. */
export function detectRampTest(steps: readonly WorkoutStep[]): RampTestLayout | undefined {
  let best: SteadyStep[] = []
  let bestStart = 0
  let start = 0
  while (start < steps.length) {
    const run = rampFrom(steps, start)
    if (run.length >= minRampSteps && run.length > best.length) {
      best = run
      bestStart = start
    }
    // the last step of one run can be the first of the next
    start = Math.max(start + 1, start + run.length - 1)
  }
  const [first, last] = [best[0], best.at(-1)]
  if (!first || !last) return undefined
  return {
    kind: 'ramp',
    warmupSteps: bestStart,
    cooldownSteps: steps.length - bestStart - best.length,
    stepSeconds: stepSeconds(first),
    stepPct: roundTo((last.pct - first.pct) / (best.length - 1), 1),
    startPct: first.pct,
  }
}

function rampFrom(steps: readonly WorkoutStep[], start: number): SteadyStep[] {
  const run: SteadyStep[] = []
  for (let index = start; index < steps.length; index += 1) {
    const step = steps[index]!
    if (step.kind !== 'steady' || !climbsOn(run, step)) break
    run.push(step)
  }
  return run
}

function climbsOn(run: readonly SteadyStep[], step: SteadyStep): boolean {
  const [first, second] = run
  const previous = run.at(-1)
  if (!first || !previous) return stepSeconds(step) > 0
  const rise = step.pct - previous.pct
  const firstRise = second ? second.pct - first.pct : rise
  return (
    stepSeconds(step) === stepSeconds(first) &&
    rise > rampTolerancePct &&
    Math.abs(rise - firstRise) <= rampTolerancePct
  )
}
