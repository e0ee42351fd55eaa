import type { WorkoutStep } from '../contract/workout-records.ts'

/** The workout in another length: its first heart-rate step takes up the difference. */
export function scaleHeartWorkout(steps: readonly WorkoutStep[], totalSeconds: number): WorkoutStep[] {
  const held = steps.findIndex((step) => step.kind === 'heart')
  const change = totalSeconds - steps.reduce((sum, step) => sum + step.seconds, 0)
  return steps.map((step, index) =>
    index === held ? { ...step, seconds: Math.max(0, step.seconds + change) } : step,
  )
}
