import { describe, expect, it } from 'vitest'
import { testRide, testSamples } from '../../testing/test-ride.ts'
import { parseCheckpoint, parseCheckpointUpdate, readErgIntro } from './checkpoint-check.ts'
import { parseRide } from './ride-check.ts'
import { parseCurveRange, parseRideQuery } from './ride-query-inputs.ts'
import { parseSteps } from './sample-checks.ts'

const ride = testRide()
const { metrics } = ride

describe('a ride to save', () => {
  it.each([
    [{ id: '' }, 'no id'],
    [{ startedAt: 'soon', endedAt: 3 }, 'startedAt is not a date'],
    [{ ftpWatts: -1 }, 'ftpWatts is not a number'],
    [{ metrics: { ...metrics, load: Number.NaN } }, 'metrics.load is not a number'],
    [{ metrics: { ...metrics, secondsInZone: [1, 2] } }, 'metrics.secondsInZone is not seven counts'],
    [{ samples: Array(86_401).fill({}) }, 'samples has more than 86,400 entries'],
    [{ samples: [{ t: 0, timestamp: 0 }, { t: 1 }] }, 'sample 1 is malformed'],
    [{ samples: [{ t: 0, timestamp: 0, workoutSecond: -1 }] }, 'sample 0 sits before the workout'],
    [{ steps: [{ kind: 'steady', seconds: 5 }] }, 'a steady step has no target'],
    [{ steps: [{ kind: 'pause', seconds: 5 }] }, 'a step in steps has an unknown kind'],
    [{ curves: { power: Array(13).fill(1), weighted: [] } }, 'curves.power is not 14 numbers'],
    [{ shape: [-1] }, 'shape has a value that is not watts'],
    [{ shape: [1], shapeSeconds: 0 }, 'shapeSeconds is not a whole number of seconds'],
    [{ source: 'elsewhere' }, 'source is not a known source'],
    [{ devices: [{}] }, 'devices is not valid'],
    [{ heartRatePeakBpm: 20 }, 'heartRatePeakBpm is not a heart rate'],
  ])('%j is refused', (fields, what) => {
    expect(() => parseRide({ ...ride, ...fields })).toThrow(`Invalid ride: ${what}`)
  })

  it('keeps what the page may set and drops the rest', () => {
    const predicted = {
      modelFitId: 'mf_1',
      predictedAt: ride.startedAt,
      ftpWatts: 250,
      meanBpm: 140,
      bandBpm: 5,
      steps: [],
      horizons: [],
    }
    const extra = {
      outdoor: false,
      sourceId: 'abc',
      shapeSeconds: 60,
      workoutTitle: { full: 'x', beside: 'x' },
      riderWeightKg: 70,
      workoutId: null,
    }
    expect(parseRide({ ...ride, ...extra, heart: { predicted, none: 'strap' } })).toEqual({
      ...ride,
      heart: { predicted },
    })
    const estimate = { from: 'heartRate', effortLow: 0.5, effortHigh: 0.7, loadLow: 20, loadHigh: 40 }
    const withEstimate = (fields: object) =>
      parseRide({ ...ride, metrics: { ...metrics, estimate: { ...estimate, ...fields } } }).metrics.estimate
    expect(withEstimate({ riderKg: -2, thresholdHeartRateRides: 4 })).toEqual({
      ...estimate,
      thresholdHeartRateRides: 4,
    })
    expect(withEstimate({ from: 'power' })).toBeUndefined()
  })

  it('drops cadences that nobody rides, and groups', () => {
    const group = { id: 'a', part: 'rest' }
    expect(
      parseSteps([
        { kind: 'steady', seconds: 5, pct: 80, cadenceRpm: 250, group },
        { kind: 'free', seconds: 5, cadenceRpm: 90 },
      ]),
    ).toEqual([
      { kind: 'steady', seconds: 5, pct: 80 },
      { kind: 'free', seconds: 5 },
    ])
  })
})

describe('a checkpoint', () => {
  const engine = { steps: [], elapsed: 0, paused: false, intensityPct: 100 }
  const update = { rideId: 'ride_1', savedAt: 1, engine, samples: [] }
  const checkpoint = {
    ...update,
    startedAt: 1,
    ftpWatts: 250,
    workout: { name: 'Free', steps: [], texts: [] },
  }

  it.each([
    [{ rideId: 3 }, 'checkpoint has no rideId'],
    [{ engine: { ...engine, intensityPct: 151 } }, 'checkpoint engine state is malformed'],
    [{ rr: [[0, 500]] }, 'checkpoint has rr without samples'],
    [
      {
        samples: testSamples(3),
        rr: [
          [2, 500],
          [1, 500],
        ],
      },
      'rr intervals are not in order',
    ],
    [{ heldTarget: { aim: 'low' } }, 'heldTarget is not an aim and a width'],
    [{ testEffort: 6 }, 'testEffort is not 1 to 5'],
    [{ workout: { name: '' } }, 'workout has no name, or too long a one'],
    [{ capture: { strap: {} } }, 'capture strap seconds is not a count'],
  ])('%j is refused', (fields, what) => {
    expect(() => parseCheckpoint({ ...checkpoint, ...fields })).toThrow(`Invalid ride: ${what}`)
  })

  it('takes every cue that a workout may hold', () => {
    const workout = (letters: number) => ({
      ...checkpoint.workout,
      texts: [{ atSeconds: 5, message: 'a'.repeat(letters) }],
    })
    expect(parseCheckpoint({ ...checkpoint, workout: workout(2000) }).workout).toEqual(workout(2000))
    expect(() => parseCheckpoint({ ...checkpoint, workout: workout(2001) })).toThrow('a text cue is')
  })

  it('takes additions second by second', () => {
    expect(parseCheckpointUpdate(update)).toMatchObject({ samples: [] })
    const gap = [...testSamples(2, 100), ...testSamples(1, 103)]
    expect(() => parseCheckpointUpdate({ ...update, samples: gap })).toThrow('samples are not in order')
    expect(() => parseCheckpointUpdate({ ...update, samples: testSamples(601) })).toThrow(
      'more than 600 entries',
    )
  })

  it('reads any introduction to the trainer, a damaged one as over', () => {
    expect(readErgIntro(null)).toBeUndefined()
    expect(readErgIntro({ part: 'dance' })).toEqual({ part: 'done', partSeconds: 0 })
    const last = { part: 'hold', ended: 'cadence', seconds: 30, more: 1 }
    expect(readErgIntro({ part: 'pause', partSeconds: 2, cadenceLow: -1, last })).toEqual({
      part: 'pause',
      partSeconds: 2,
      last: { part: 'hold', ended: 'cadence', seconds: 30 },
    })
  })
})

it('checks what rides are asked for', () => {
  expect(parseRideQuery(undefined)).toEqual({})
  expect(parseRideQuery({ name: '  ', limit: 200, place: 'outdoor' })).toEqual({
    limit: 200,
    place: 'outdoor',
  })
  expect(() => parseRideQuery({ since: '2026-10-07T10:00:00Z' })).toThrow('Invalid since')
  expect(() => parseRideQuery({ limit: 201 })).toThrow('Invalid limit')
  expect(() => parseCurveRange({ to: 'now' })).toThrow('Invalid curve range to')
})
