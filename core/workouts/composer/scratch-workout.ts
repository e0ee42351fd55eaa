import { type ComposedStep, rampStep, steadyStep } from './composer-steps.ts'

/** What a workout from scratch begins with. */
export const scratchWorkoutSteps: readonly ComposedStep[] = [
  rampStep(300, 45, 65),
  steadyStep(120, 57),
  steadyStep(120, 73),
  rampStep(300, 65, 45),
]
