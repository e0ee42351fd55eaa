import { isWithin, recordOf } from '../../base/unknown-values.ts'
import { secondsOf } from '../../training/rides/seconds-of.ts'
import { stepPcts } from '../../training/workouts/workout-targets.ts'
import { readAs } from '../records/fields.ts'
import { customWorkoutLimits } from '../records/limits.ts'
import { CustomWorkoutInput, type WorkoutStep } from '../records/workout-records.ts'
import { parseName } from './workout-name.ts'

const { minStepSeconds, maxTotalSeconds, minPct, maxPct } = customWorkoutLimits

export function parseCustomWorkout(value: unknown): CustomWorkoutInput {
  const input = readAs(CustomWorkoutInput, value)
  if (!input) {
    const name = recordOf(value)?.name
    // a bad name is worth its own words
    if (typeof name === 'string') parseName(name)
    throw new Error('Invalid custom workout')
  }
  checkCustomWorkout(input.steps)
  return { ...input, name: parseName(input.name) }
}

function checkCustomWorkout(steps: readonly WorkoutStep[]): void {
  for (const step of steps) {
    if (step.seconds < minStepSeconds) throw new Error(`A step is at least ${minStepSeconds} s.`)
    if (stepPcts(step).some((pct) => !isWithin(pct, { min: minPct, max: maxPct }))) {
      throw new Error(`A target is between ${minPct}% and ${maxPct}% of FTP.`)
    }
  }
  if (secondsOf(steps) > maxTotalSeconds) {
    throw new Error('2 h 30 min is the most a workout can be.')
  }
}
