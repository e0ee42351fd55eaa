import { present } from '../../base/present.ts'
import { isCount, isNumber, recordOf } from '../../base/unknown-values.ts'
import { curveDurations } from '../../training/rides/power-curve.ts'
import { checkRideTest } from '../../training/tests/test-checks.ts'
import { rideLimits, shapePointLimit } from '../records/limits.ts'
import {
  HeartPrediction,
  type RideCurves,
  type RideHeartResponse,
  RideWithSamples,
  rideSources,
} from '../records/ride-records.ts'
import { invalidRide, isDate, isId, isText, listOf, must, objectOf, optional } from './field-checks.ts'
import { parseRideMetrics } from './metrics-check.ts'
import type { RecordKind } from './readers.ts'
import { parseSamples, parseSteps } from './sample-checks.ts'

const fields = RideWithSamples.shape

/**
 * A clean copy of a ride to save, with the fields that the page may set; or an error that names the first
 * field that is wrong.
 */
export function parseRide(value: unknown): RideWithSamples {
  const ride = objectOf(value, 'not an object')
  const date = (name: string) => must(ride[name], isDate, `${name} is not a date`)
  const id = (name: string) => optional(ride[name], (found) => must(found, isId, `${name} is not an id`))
  const recorded = <T>(name: string, kind: RecordKind<T>) =>
    optional(ride[name], (found) => {
      const field = kind.safeParse(found)
      return field.success ? field.data : invalidRide(`${name} is not valid`)
    })

  // the order of the fields decides which fault is named
  const checked = {
    id: must(ride.id, isId, 'no id'),
    startedAt: date('startedAt'),
    endedAt: date('endedAt'),
    createdAt: date('createdAt'),
    updatedAt: date('updatedAt'),
    ftpWatts: parseFtp(ride.ftpWatts),
    endedEarly: must(ride.endedEarly, isFlag, 'endedEarly is not a boolean'),
    metrics: parseRideMetrics(ride.metrics),
    samples: parseSamples(ride.samples),
    workoutId: id('workoutId'),
    workoutName: optional(ride.workoutName, (name) =>
      must(name, isText, 'workoutName is not a string, or too long'),
    ),
    steps: optional(ride.steps, (steps) => parseSteps(steps)),
    scheduledWorkoutId: id('scheduledWorkoutId'),
    curves: optional(ride.curves, parseRideCurves),
    ...shapeOf(ride),
    test: optional(ride.test, (test) => checkRideTest(test, rideLimits.samples)),
    trainerMode: recorded('trainerMode', fields.trainerMode),
    outdoor:
      optional(ride.outdoor, (outdoor) => must(outdoor, isFlag, 'outdoor is not a boolean')) || undefined,
    ...sourceOf(ride),
    devices: recorded('devices', fields.devices),
    response: recorded('response', fields.response),
    sourceFeedback: recorded('sourceFeedback', fields.sourceFeedback),
    powerSpikes: recorded('powerSpikes', fields.powerSpikes),
    rr: recorded('rr', fields.rr),
    heartRatePeakBpm: optional(ride.heartRatePeakBpm, (bpm) =>
      must(bpm, isHeartRate, 'heartRatePeakBpm is not a heart rate'),
    ),
    powerHistogram: recorded('powerHistogram', fields.powerHistogram),
    heartRateHistogram: recorded('heartRateHistogram', fields.heartRateHistogram),
    route: recorded('route', fields.route),
    work: recorded('work', fields.work),
    heart: predictionOf(ride.heart),
  }
  return present(checked)
}

export function parseFtp(value: unknown): number {
  return isNumber(value) && value >= 0 ? value : invalidRide('ftpWatts is not a number')
}

export function parseRideCurves(value: unknown): RideCurves {
  const curves = objectOf(value, 'curves is not an object')
  const list = (name: 'power' | 'weighted') => {
    const values = curves[name]
    if (!Array.isArray(values) || values.length !== curveDurations.length) {
      return invalidRide(`curves.${name} is not ${curveDurations.length} numbers`)
    }
    return values.map((watts: unknown) => {
      if (watts === null || watts === undefined) return null
      return must(watts, isNumber, `curves.${name} holds something that is not a number`)
    })
  }
  return { power: list('power'), weighted: list('weighted') }
}

export function parseRideShape(value: unknown): (number | null)[] {
  return listOf(value, shapePointLimit, 'shape').map((watts) => {
    if (watts === null || watts === undefined) return null
    return isNumber(watts) && watts >= 0
      ? Math.round(watts)
      : invalidRide('shape has a value that is not watts')
  })
}

function shapeOf(ride: Readonly<Record<string, unknown>>) {
  const shape = optional(ride.shape, parseRideShape)
  if (!shape) return {}
  const shapeSeconds = optional(ride.shapeSeconds, (seconds) =>
    isCount(seconds) && seconds > 0 ? seconds : invalidRide('shapeSeconds is not a whole number of seconds'),
  )
  return { shape, shapeSeconds }
}

function sourceOf(ride: Readonly<Record<string, unknown>>) {
  const source = optional(
    ride.source,
    (value) => rideSources.find((known) => known === value) ?? invalidRide('source is not a known source'),
  )
  if (!source) return {}
  return { source, sourceId: optional(ride.sourceId, (id) => must(id, isId, 'sourceId is not an id')) }
}

/** The page knows what was expected; what the ride showed is worked out after it was saved. */
function predictionOf(value: unknown): RideHeartResponse | undefined {
  const predicted = HeartPrediction.safeParse(recordOf(value)?.predicted)
  return predicted.success ? { predicted: predicted.data } : undefined
}

function isFlag(value: unknown): value is boolean {
  return typeof value === 'boolean'
}

function isHeartRate(value: unknown): value is number {
  return isCount(value, 260) && value >= 30
}
