import type { WorkoutStep } from '../contract/records/workout-records.ts'
import { secondsOf } from '../training/rides/seconds-of.ts'

const shortestSeconds = 60

/** The longest steps are cut down level with each other, never below a minute: the result may stay too long. */
export function trimToTotal(steps: readonly WorkoutStep[], totalSeconds: number): WorkoutStep[] {
  const trimmed = [...steps]
  let excess = secondsOf(steps) - totalSeconds
  while (excess > 0) {
    const longest = indexOfLongest(trimmed)
    const step = trimmed[longest]
    if (!step || step.seconds <= shortestSeconds) break
    const others = trimmed.filter((_, index) => index !== longest).map((other) => other.seconds)
    const floor = Math.max(shortestSeconds, ...others)
    const taken = Math.min(excess, Math.max(1, step.seconds - floor), step.seconds - shortestSeconds)
    trimmed[longest] = { ...step, seconds: step.seconds - taken }
    excess -= taken
  }
  return trimmed
}

function indexOfLongest(steps: readonly WorkoutStep[]): number {
  return steps.reduce((best, step, index) => (step.seconds > (steps[best]?.seconds ?? 0) ? index : best), 0)
}
