import { present } from '../../base/present.ts'
import { isCount, isNumber, recordOf } from '../../base/unknown-values.ts'
import { isHeldTargetSetting } from '../../training/heart/held-heart-target.ts'
import { checkHeartTest, checkRampTest } from '../../training/tests/test-checks.ts'
import type {
  CapturedDevice,
  CheckpointAddition,
  CheckpointWorkout,
  EngineProgress,
  EngineState,
  ErgIntroState,
  RideCapture,
  RideCheckpoint,
} from '../records/checkpoint-records.ts'
import { rideLimits } from '../records/limits.ts'
import { HeartPrediction, RideDevice, type RideSample, type TrainerMode } from '../records/ride-records.ts'
import { invalidRide, isId, isText, listOf, must, objectOf, optional } from './field-checks.ts'
import { parseFtp } from './ride-check.ts'
import { parseRrPairs, parseSamples, parseSteps, parseTextCues } from './sample-checks.ts'

const rrIntervalsPerUpdate = 4 * rideLimits.samplesPerUpdate

export function parseCheckpoint(value: unknown): RideCheckpoint {
  const checkpoint = objectOf(value, 'checkpoint is not an object')
  const engine = checkpoint.engine
  const checked = {
    rideId: must(checkpoint.rideId, isId, 'checkpoint has no rideId'),
    startedAt: must(checkpoint.startedAt, isNumber, 'checkpoint startedAt is not a time'),
    savedAt: must(checkpoint.savedAt, isNumber, 'checkpoint savedAt is not a time'),
    ftpWatts: parseFtp(checkpoint.ftpWatts),
    engine: isEngineState(engine) ? engine : invalidRide('checkpoint engine state is malformed'),
    scheduledWorkoutId: optional(checkpoint.scheduledWorkoutId, (id) =>
      must(id, isId, 'checkpoint scheduledWorkoutId is not an id'),
    ),
    ...samplesOf(checkpoint, 'checkpoint', { samples: rideLimits.samples, rr: rideLimits.rrIntervals }),
    maxHeartRateBpm: optional(checkpoint.maxHeartRateBpm, (bpm) =>
      isNumber(bpm) && bpm >= 0 ? bpm : invalidRide('maxHeartRateBpm is not a number'),
    ),
    holdHeartRate: optional(checkpoint.holdHeartRate, (hold) =>
      typeof hold === 'boolean' ? hold : invalidRide('holdHeartRate is not true or false'),
    ),
    heldTarget: optional(checkpoint.heldTarget, (target) => {
      const { aim, halfWidthBpm } = must(target, isHeldTargetSetting, 'heldTarget is not an aim and a width')
      return present({ aim, halfWidthBpm })
    }),
    testEffort: optional(checkpoint.testEffort, (effort) =>
      isCount(effort, 5) && effort >= 1 ? effort : invalidRide('testEffort is not 1 to 5'),
    ),
    firstRide: checkpoint.firstRide === true || undefined,
    ergIntro: readErgIntro(checkpoint.ergIntro),
    heartPredicted: HeartPrediction.safeParse(checkpoint.heartPredicted).data,
  }
  return present({
    ...checked,
    workout: parseCheckpointWorkout(checkpoint.workout),
    engine: { steps: parseSteps(checked.engine.steps, 'engine.steps'), ...progressOf(checked.engine) },
    capture: optional(checkpoint.capture, parseRideCapture),
  })
}

export function parseCheckpointUpdate(value: unknown): CheckpointAddition {
  const update = objectOf(value, 'checkpoint update is not an object')
  const rideId = must(update.rideId, isId, 'checkpoint update has no rideId')
  const savedAt = must(update.savedAt, isNumber, 'checkpoint update savedAt is not a time')
  const engine = { ...recordOf(update.engine), steps: [] }
  if (!isEngineState(engine)) return invalidRide('checkpoint update engine state is malformed')
  const { samples, rr } = samplesOf(update, 'checkpoint update', {
    samples: rideLimits.samplesPerUpdate,
    rr: rrIntervalsPerUpdate,
  })
  const capture = optional(update.capture, parseRideCapture)
  return present({ rideId, savedAt, engine: progressOf(engine), samples, rr, capture })
}

export function parseCheckpointWorkout(value: unknown): CheckpointWorkout {
  const workout = objectOf(value, 'workout is not an object')
  const { name } = workout
  if (!isText(name) || name === '') return invalidRide('workout has no name, or too long a one')
  const steps = parseSteps(workout.steps, 'workout.steps')
  return present({
    name,
    steps,
    texts: parseTextCues(workout.texts),
    id: optional(workout.id, (id) => must(id, isId, 'workout id is not an id')),
    test: optional(workout.test, (test) => checkRampTest(test, steps.length)),
    heartTest: optional(workout.heartTest, (test) => checkHeartTest(test, steps.length)),
  })
}

export function parseRideCapture(value: unknown): RideCapture {
  const capture = objectOf(value, 'capture is not an object')
  const strap = objectOf(capture.strap, 'capture strap is not an object')
  const strapCount = (name: keyof RideCapture['strap']) =>
    must(strap[name], isRideSecond, `capture strap ${name} is not a count`)
  return present({
    strap: present({
      seconds: strapCount('seconds'),
      secondsAfterSettled: strapCount('secondsAfterSettled'),
      unsettledAfterSettled: strapCount('unsettledAfterSettled'),
      heartRateOnlySeconds: strapCount('heartRateOnlySeconds'),
      settledSeconds: optional(strap.settledSeconds, () => strapCount('settledSeconds')),
    }),
    devices: listOf(capture.devices, rideLimits.devices, 'capture devices').map(capturedDeviceOf),
    trainer: optional(capture.trainer, (found) => {
      const trainer = objectOf(found, 'capture trainer is not an object')
      const count = (name: string) =>
        must(trainer[name], isRideSecond, `capture trainer ${name} is not a count`)
      return {
        mode: must(trainer.mode, isTrainerMode, 'capture trainer mode is not valid'),
        ergSeconds: count('ergSeconds'),
        resistanceSeconds: count('resistanceSeconds'),
      }
    }),
  })
}

/** Never fails: what cannot be read counts as an introduction that is over. */
export function readErgIntro(value: unknown): ErgIntroState | undefined {
  if (value === undefined || value === null) return undefined
  const state = recordOf(value)
  const part = introParts.find((known) => known === state?.part)
  if (!state || !part || !isPositive(state.partSeconds)) return { part: 'done', partSeconds: 0 }
  const positive = (name: string) => (isPositive(state[name]) ? state[name] : undefined)
  return present({
    part,
    partSeconds: state.partSeconds,
    ridingSeconds: positive('ridingSeconds'),
    cadenceLow: positive('cadenceLow'),
    cadenceHigh: positive('cadenceHigh'),
    skipped: state.skipped === true || undefined,
    last: lastPartOf(state.last),
  })
}

const introParts = ['hold', 'pause', 'resume', 'done'] as const
const introEndings = ['cadence', 'paused', 'resumed', 'timed_out', 'skipped', 'moved_on'] as const

function lastPartOf(value: unknown): ErgIntroState['last'] {
  const last = recordOf(value)
  const part = introParts.find((known) => known === last?.part)
  const ended = introEndings.find((known) => known === last?.ended)
  if (!last || !part || part === 'done' || !ended || !isPositive(last.seconds)) return undefined
  return { part, ended, seconds: last.seconds }
}

/** A ride is recorded second by second, so the samples of an addition follow one another. */
function samplesOf(
  record: Readonly<Record<string, unknown>>,
  what: 'checkpoint' | 'checkpoint update',
  limits: { readonly samples: number; readonly rr: number },
) {
  const samples = parseSamples(record.samples, limits.samples)
  if (what === 'checkpoint update' && !areConsecutive(samples)) {
    return invalidRide('checkpoint update samples are not in order')
  }
  const rr = optional(record.rr, (pairs) => parseRrPairs(pairs, limits.rr))
  if (rr && rr.length > 0 && samples.length === 0) return invalidRide(`${what} has rr without samples`)
  return { samples, rr }
}

function areConsecutive(samples: readonly RideSample[]): boolean {
  return samples.every((sample, index) => sample.t === samples[0]!.t + index)
}

function isEngineState(value: unknown): value is EngineState {
  const state = recordOf(value)
  return (
    Array.isArray(state?.steps) &&
    isCount(state.elapsed) &&
    typeof state.paused === 'boolean' &&
    isCount(state.intensityPct, 150) &&
    state.intensityPct >= 50
  )
}

function progressOf({ elapsed, paused, intensityPct }: EngineProgress): EngineProgress {
  return { elapsed, paused, intensityPct }
}

function capturedDeviceOf(value: unknown): CapturedDevice {
  const { id, ...device } = objectOf(value, 'capture device is not an object')
  const known = must(id, isId, 'capture device has no id')
  const checked = RideDevice.safeParse(device)
  return checked.success ? { id: known, ...checked.data } : invalidRide('capture device is not valid')
}

function isRideSecond(value: unknown): value is number {
  return isCount(value, rideLimits.samples)
}

function isPositive(value: unknown): value is number {
  return isNumber(value) && value >= 0
}

function isTrainerMode(value: unknown): value is TrainerMode {
  return value === 'erg' || value === 'resistance'
}
