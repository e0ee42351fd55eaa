import type { WorkoutStep } from '../contract/records/workout-records.ts'
import { secondsOf } from '../training/rides/seconds-of.ts'

/** The workout in another length: its first heart-rate step takes up the difference. */
export function scaleHeartWorkout(steps: readonly WorkoutStep[], totalSeconds: number): WorkoutStep[] {
  const held = steps.findIndex((step) => step.kind === 'heart')
  const change = totalSeconds - secondsOf(steps)
  return steps.map((step, index) =>
    index === held ? { ...step, seconds: Math.max(0, step.seconds + change) } : step,
  )
}
