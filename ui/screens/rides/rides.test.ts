import { expect, it } from 'vitest'
import type { PowerSpike, Ride } from '#core/contract/records/ride-records.ts'
import { dayChips } from '#core/words/day-items.ts'
import { feltSummary, keptChangeWords } from '#core/words/felt.ts'
import type { StepSummary } from '#platform/ride/analysis/step-summaries.ts'
import { heartForPowerLine } from './estimates/heart-for-power.ts'
import { spikesWords } from './estimates/spikes-words.ts'
import { askedFields } from './felt/asked-fields.ts'
import { rideFigures } from './history/ride-figures.ts'
import { heldWords } from './results/heart-test-words.ts'
import { intervalsTitle } from './review/intervals-title.ts'
import { needsFinerShape, rideShapeFigure, rideShapeFromSamples } from './shape/ride-shape-figure.ts'

const at = '2026-10-06T10:00:00.000Z'
const ride: Ride = {
  id: 'ride_1',
  startedAt: at,
  endedAt: at,
  createdAt: at,
  updatedAt: at,
  ftpWatts: 200,
  endedEarly: false,
  workoutName: 'Hill repeats',
  metrics: {
    durationSeconds: 3600,
    powerSeconds: 3600,
    avgPowerWatts: 150.4,
    maxPowerWatts: 400,
    weightedPowerWatts: 170.6,
    effort: 0.8,
    load: 64.4,
    kilojoules: 540,
    distanceKm: 0,
    avgHeartRateBpm: 140,
    secondsInZone: [0, 0, 0, 0, 0, 0, 0],
  },
}

it('gives a row the numbers that the ride has', () => {
  const figures = (fields: Partial<Ride>) =>
    rideFigures({ ...ride, ...fields }).map(({ label, value, about }) => [
      label,
      `${about ? '≈' : ''}${value ?? '—'}`,
    ])
  const estimate = { from: 'heartRate', effortLow: 0, effortHigh: 1, loadLow: 0, loadHigh: 1 } as const
  expect(figures({})).toEqual([
    ['Weighted W', '171'],
    ['Load', '64'],
    ['Effort', '0.80'],
  ])
  expect(figures({ ftpWatts: 0 })[1]).toEqual(['Load', '—'])
  expect(figures({ metrics: { ...ride.metrics, powerSeconds: 0 } })[0]).toEqual(['Avg HR', '140'])
  expect(figures({ metrics: { ...ride.metrics, estimate } })).toEqual([
    ['Avg HR', '140'],
    ['Load', '≈64'],
    ['Effort', '≈0.80'],
  ])
})

it('tells of no load in the calendar either where there was no power', () => {
  const chips = (powerSeconds: number) =>
    dayChips({
      kind: 'ride',
      status: 'ridden',
      key: ride.id,
      name: '',
      free: false,
      ride: { ...ride, metrics: { ...ride.metrics, powerSeconds } },
    })
  expect(chips(3600)).toEqual(['1:00:00', 'Load 64', 'Effort 0.80'])
  expect(chips(0)).toEqual(['1:00:00'])
})

it('draws a ride finer where its steps are too short for the kept shape', () => {
  const shape = [...Array.from({ length: 119 }, () => 150), null]
  const step = (seconds: number) => ({ kind: 'steady', seconds, pct: 75 }) as const
  const samples = Array.from({ length: 3600 }, (_, t) => ({
    t,
    timestamp: t * 1000,
    powerWatts: t < 1800 ? 100 : 200,
  }))
  expect(rideShapeFigure({ ...ride, shape })).toMatchObject({ ftp: 200, secondsPerReading: 30 })
  expect(rideShapeFigure({ ...ride, shape: [null, null] })).toBeUndefined()
  expect(needsFinerShape({ ...ride, shape, steps: [step(1800), step(60), step(1740)] })).toBe(false)
  expect(needsFinerShape({ ...ride, shape, steps: [step(1800), step(59), step(1741)] })).toBe(true)
  const finer = rideShapeFromSamples(ride, samples)
  expect([finer?.watts.length, finer?.watts[359], finer?.watts[360]]).toEqual([720, 100, 200])
})

it('asks who stopped sick nothing else', () => {
  const asked = (endedWhy: 'sick' | 'time', endedEarly = true) =>
    askedFields({ endedEarly, turnedDown: true }, { answeredAt: at, endedWhy }).join(' ')
  expect(asked('sick')).toBe('endedWhy')
  expect(asked('time')).toBe('endedWhy turnedDownWhy rpe legs room')
  expect(asked('sick', false)).toBe('turnedDownWhy rpe legs room')
})

it('names intervals that are alike, and counts all others', () => {
  const interval = (seconds: number, targetWatts = 300): StepSummary => ({
    stepIndex: 0,
    startSeconds: 0,
    seconds,
    work: true,
    targetWatts,
  })
  expect(
    intervalsTitle(
      [180, 180, 180, 180].map((seconds) => interval(seconds)),
      250,
    ),
  ).toBe('Intervals · 4 × 3:00 at 120%')
  expect(intervalsTitle([interval(180)], 250)).toBe('Intervals · 1 work interval')
  expect(intervalsTitle([interval(180), interval(60)], 250)).toBe('Intervals · 2 work intervals')
  expect(intervalsTitle([], 250)).toBe('Intervals')
})

it('words the seconds that a sensor got wrong', () => {
  const spike = (seconds: number, peakWatts: number): PowerSpike => ({ start: 0, seconds, peakWatts })
  const words = (...spikes: PowerSpike[]) => spikesWords({ spikes })
  expect(words(spike(1, 1840))).toBe('1 second at 1,840 W')
  expect(words(spike(3, 1840))).toBe('3 seconds at 1,840 W')
  expect(words(spike(2, 1840), spike(2, 2100))).toBe('4 seconds at up to 2,100 W')
})

it('tells the heart rate of a test’s stage where it was not the one that was asked for', () => {
  const words = (bpm: number, reached = true) =>
    heldWords({ pct: 60, targetBpm: 114, watts: 80, bpm, reached })
  expect([words(119), words(120), words(108, false)]).toEqual([
    '114 bpm',
    '114 bpm (got to 120)',
    '114 bpm (got to 108)',
  ])
})

it('points out an unusual heart rate, and the heat that raises it', () => {
  const observed = {
    modelFitId: 'fit_1',
    keptSeconds: 3000,
    actualBpm: 150,
    expectedBpm: 144,
    bandBpm: 3,
    meanResidualBpm: 6,
    z: 2,
    unusual: true,
    confidence: 'usual',
    modelRides: 14,
    hrr60Count: 0,
    horizonErrors: [],
  } as const
  const response = { answeredAt: at, room: 'too_hot' } as const
  expect(heartForPowerLine({ observed }, { response })).toBe(
    'Your heart rate was about 6 bpm higher than usual for this power, a bigger gap than on most of your rides. You said the room was hot, and heat raises heart rate.',
  )
  expect(
    heartForPowerLine({ observed: { ...observed, meanResidualBpm: -6, confidence: 'low' } }, { response }),
  ).toBe(
    'Your heart rate was about 6 bpm lower than usual for this power, though Ormelo has only 14 of your rides to go on.',
  )
  expect(heartForPowerLine({ observed: { ...observed, unusual: false } }, { response })).toBeUndefined()
})

it('words how a ride felt, and what changed about that', () => {
  expect(feltSummary({ rpe: 3.6, legs: 'heavy', room: 'too_hot' })).toBe(
    'Very hard · Legs heavy · Room too hot',
  )
  expect(feltSummary({ endedWhy: 'time' })).toBeUndefined()
  expect(keptChangeWords('legs', { legs: 'fresh' }, { legs: 'heavy' })).toBe(
    'Kept: legs changed from Fresh to Heavy.',
  )
})
