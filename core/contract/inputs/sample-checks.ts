import { isNumber } from '../../base/unknown-values.ts'
import { isRideSample } from '../../training/rides/ride-sample-check.ts'
import { rideLimits, workoutLimits } from '../records/limits.ts'
import { type RideSample, type RrInterval, readings } from '../records/ride-samples.ts'
import type { WorkoutStep, WorkoutText } from '../records/workout-records.ts'
import { entries, invalid } from './field-checks.ts'
import { passing, type Reader, record, refuse } from './readers.ts'
import { readStep, type StepFault } from './stored-steps.ts'

export function parseSamples(value: unknown, limit: number = rideLimits.samples): RideSample[] {
  return entries(
    'samples',
    limit,
  )(value).map((sample, index) => {
    if (!isRideSample(sample)) return refuse(invalid(`sample ${index} is malformed`))
    if (sample.workoutSecond !== undefined && sample.workoutSecond < 0) {
      return refuse(invalid(`sample ${index} sits before the workout`))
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
  return entries(
    list,
    rideLimits.steps,
  )(value).map((entry) => {
    const step = readStep(entry)
    if (typeof step === 'string') return refuse(invalid(stepFaults[step](list)))
    return step.seconds < 0 ? refuse(invalid(stepFaults.duration(list))) : step
  })
}

const wrongCue = invalid('a text cue is malformed or too long')
const textCue: Reader<WorkoutText> = record(
  { atSeconds: passing(isNumber, wrongCue), message: passing(isMessage, wrongCue) },
  wrongCue,
)

export function parseTextCues(value: unknown): WorkoutText[] {
  return entries('texts', rideLimits.texts)(value).map(textCue)
}

/** As long as a workout's may be: a ride must not go without checkpoints over its cues. */
function isMessage(value: unknown): value is string {
  return typeof value === 'string' && value.length <= workoutLimits.message
}

export function parseRrPairs(value: unknown, limit: number): RrInterval[] {
  let last = 0
  return entries(
    'rr',
    limit,
  )(value).map((entry) => {
    const [second, ms, ...rest]: readonly unknown[] = Array.isArray(entry) ? entry : []
    if (
      rest.length > 0 ||
      !(isNumber(second) && second >= 0 && second <= rideLimits.samples) ||
      !(isNumber(ms) && ms > 0 && ms <= 5000)
    ) {
      return refuse(invalid('rr has an interval that is not [second, ms]'))
    }
    if (second < last) return refuse(invalid('rr intervals are not in order'))
    last = second
    return [second, ms]
  })
}
