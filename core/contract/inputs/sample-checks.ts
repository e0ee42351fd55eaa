import { isNumber } from '../../base/unknown-values.ts'
import { isRideSample } from '../../training/rides/ride-sample-check.ts'
import { rideLimits, workoutLimits } from '../records/limits.ts'
import { type RideSample, type RrInterval, readings } from '../records/ride-samples.ts'
import type { WorkoutStep, WorkoutText } from '../records/workout-records.ts'
import { invalidRide, listOf, objectOf } from './field-checks.ts'
import { readStep, type StepFault } from './stored-steps.ts'

export function parseSamples(value: unknown, limit: number = rideLimits.samples): RideSample[] {
  return listOf(value, limit, 'samples').map((sample, index) => {
    if (!isRideSample(sample)) return invalidRide(`sample ${index} is malformed`)
    if (sample.workoutSecond !== undefined && sample.workoutSecond < 0) {
      return invalidRide(`sample ${index} sits before the workout`)
    }
    const copy: { -readonly [Key in keyof RideSample]: RideSample[Key] } = {
      t: sample.t,
      timestamp: sample.timestamp,
    }
    for (const reading of readings) {
      if (sample[reading] !== undefined) copy[reading] = sample[reading]
    }
    return copy
  })
}

const stepFaults: Readonly<Record<StepFault, (list: string) => string>> = {
  duration: (list) => `a step in ${list} has no duration`,
  steady: () => 'a steady step has no target',
  ramp: () => 'a ramp has no targets',
  heart: () => 'a held step has no targets',
  kind: (list) => `a step in ${list} has an unknown kind`,
}

export function parseSteps(value: unknown, list = 'steps'): WorkoutStep[] {
  return listOf(value, rideLimits.steps, list).map((entry) => {
    const step = readStep(entry)
    if (typeof step === 'string') return invalidRide(stepFaults[step](list))
    return step.seconds < 0 ? invalidRide(stepFaults.duration(list)) : step
  })
}

export function parseTextCues(value: unknown): WorkoutText[] {
  return listOf(value, rideLimits.texts, 'texts').map((entry) => {
    const fault = 'a text cue is malformed or too long'
    const { atSeconds, message } = objectOf(entry, fault)
    // as long as a workout's may be: a ride must not go without checkpoints over its cues
    const isCue =
      isNumber(atSeconds) && typeof message === 'string' && message.length <= workoutLimits.message
    return isCue ? { atSeconds, message } : invalidRide(fault)
  })
}

export function parseRrPairs(value: unknown, limit: number): RrInterval[] {
  let last = 0
  return listOf(value, limit, 'rr').map((entry) => {
    const [second, ms, ...rest]: readonly unknown[] = Array.isArray(entry) ? entry : []
    if (
      rest.length > 0 ||
      !(isNumber(second) && second >= 0 && second <= rideLimits.samples) ||
      !(isNumber(ms) && ms > 0 && ms <= 5000)
    ) {
      return invalidRide('rr has an interval that is not [second, ms]')
    }
    if (second < last) return invalidRide('rr intervals are not in order')
    last = second
    return [second, ms]
  })
}
