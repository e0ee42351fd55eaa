import { roundTo } from '../base/statistics.ts'
import type { RampTestLayout } from '../contract/records/checkpoint-records.ts'
import type { WorkoutStep } from '../contract/records/workout-records.ts'

/** The step after the last planned one, for a rider who still holds the ramp. */
export function nextRampTestStep(
  { startPct, stepPct, stepSeconds }: Pick<RampTestLayout, 'startPct' | 'stepPct' | 'stepSeconds'>,
  previous: WorkoutStep | undefined,
): WorkoutStep {
  const reached =
    previous?.kind === 'steady' ? previous.pct : previous?.kind === 'ramp' ? previous.toPct : undefined
  const pct = reached === undefined ? startPct : roundTo(reached + stepPct, 1)
  return { kind: 'steady', seconds: stepSeconds, pct }
}
