import type { RampTestLayout } from '#core/contract/records/checkpoint-records.ts'
import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { nextRampTestStep } from '#core/workouts/ramp-test-step.ts'

export type RampContinuation = Pick<RampTestLayout, 'cooldownSteps' | 'startPct' | 'stepPct' | 'stepSeconds'>

/** A ramp test with two more steps before its cool-down, told by their keys: it goes on until the rider stops. */
export function rampTestSteps(
  steps: readonly WorkoutStep[],
  continues: RampContinuation,
): { readonly steps: readonly WorkoutStep[]; readonly hints: ReadonlySet<number> } {
  const end = steps.length - continues.cooldownSteps
  const next = nextRampTestStep(continues, steps[end - 1])
  const afterNext = nextRampTestStep(continues, next)
  return {
    steps: [...steps.slice(0, end), next, afterNext, ...steps.slice(end)],
    hints: new Set([end, end + 1]),
  }
}
