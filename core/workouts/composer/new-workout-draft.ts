import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { rampStep, steadyStep } from './composer-steps.ts'

/** A workout that is about to be made. Nothing of it is kept until the rider saves it. */
export type NewWorkoutDraft = {
  readonly name: string
  readonly steps: readonly WorkoutStep[]
} & (
  | { readonly from: 'scratch' }
  | {
      readonly from: 'description'
      /** The rider's own words. */
      readonly description: string
      /** What they left open. */
      readonly note?: string
    }
)

export const scratchWorkoutDraft: NewWorkoutDraft = {
  from: 'scratch',
  name: 'Untitled',
  steps: [rampStep(300, 45, 65), steadyStep(120, 57), steadyStep(120, 73), rampStep(300, 65, 45)],
}
