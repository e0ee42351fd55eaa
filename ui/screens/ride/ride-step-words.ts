import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { effortLength } from '#core/training/workouts/workout-title.ts'

/** `3 min at 245 W`, at the intensity that the rider has chosen. */
export function rideStepWords(step: WorkoutStep, ftpWatts: number, intensityPct: number): string {
  const watts = (pct: number) => Math.round((pct * ftpWatts * intensityPct) / 10_000)
  const length = effortLength(step.seconds)
  switch (step.kind) {
    case 'steady':
      return `${length} at ${watts(step.pct)} W`
    case 'ramp':
      return `${length} from ${watts(step.fromPct)} to ${watts(step.toPct)} W`
    case 'heart':
      return `${length} at ${step.pct}% of your max heart rate`
    case 'free':
      return `${length} as you like`
  }
}
