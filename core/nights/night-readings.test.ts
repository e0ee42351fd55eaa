import { expect, it } from 'vitest'
import { addDays } from '../base/days.ts'
import { rateRides } from '../schedule/ride-match.ts'
import { workedMs } from '../testing/worked-ms.ts'
import { readingToAbsolute, wellnessReadings, wellnessReadingsOn } from './night-readings.ts'
import { nightFlags, rollingBands, rollingMeans } from './night-trends.ts'
import { type TrackerNight, usualSpread } from './tracker-readings.ts'

const today = '2026-10-07'
const sleepSeconds = 8 * 3600

/** Nights up to and including today, the newest first. */
function nights(count: number, fields: (back: number) => Partial<TrackerNight>): TrackerNight[] {
  return Array.from({ length: count }, (_, back) => ({
    day: addDays(today, -back),
    sleepSeconds,
    ...fields(back),
  }))
}

it('a tracker learns its usual, then its normal, from nights that count', () => {
  const at = (count: number) =>
    usualSpread(
      nights(count, (back) => ({ restingHeartRate: 50 + (back % 2) })),
      'heartRate',
      today,
    )
  expect([at(13), at(14)?.usual, at(27)?.normal]).toEqual([undefined, 50.5, undefined])
  expect(at(28)?.normal?.low).toBeCloseTo(50.5 - 0.75 * 0.5092, 3)
  const short = nights(20, () => ({ restingHeartRate: 50, timeInBedSeconds: 14_399 }))
  expect(usualSpread(short, 'heartRate', today)).toBeUndefined()
  const steady = nights(60, () => ({ hrvMs: 40 }))
  expect(usualSpread(steady, 'hrv', today)?.usual).toBeCloseTo(40)
})

it('trackers are weighed by what they know, and disagreement is said', () => {
  const ring = nights(60, (back) => ({ restingHeartRate: back === 0 ? 56 : 50 + (back % 3) }))
  const bed = nights(20, (back) => ({ restingHeartRate: back === 0 ? 52 : 60 + (back % 3) }))
  const reading = wellnessReadingsOn(
    [
      { tracker: 'eight_sleep', nights: bed },
      { tracker: 'oura', nights: ring },
      { tracker: 'sleep_number', nights: [{ day: today, wrong: true }] },
    ],
    today,
  ).measures.heartRate
  expect(reading.trackers.map(({ state }) => state)).toEqual(['counted', 'counted', 'wrong'])
  expect([reading.lead, reading.leadWhy, reading.disagree]).toEqual([
    'oura',
    'most_nights',
    ['oura', 'eight_sleep'],
  ])
  expect(reading.trackers.reduce((sum, { share }) => sum + share, 0)).toBeCloseTo(1)
  const lead = reading.trackers[1]!
  expect(readingToAbsolute(reading)?.(0)).toBe(lead.usual)
  const nothing = wellnessReadingsOn([{ tracker: 'oura', nights: [] }], today).measures.hrv
  expect(nothing).toMatchObject({ read: false, aboutUsual: false, learnedNights: 0 })
})

it('the tracker whose nights foretold how rides felt leads, over half a year of days at once', () => {
  const ups = (back: number) => (back * 7) % 5
  const telling = nights(1500, (back) => ({ restingHeartRate: 50 + ups(back) }))
  const blind = nights(1500, (back) => ({ restingHeartRate: 50 + ((back * 3) % 4) }))
  const rides = Array.from({ length: 1200 }, (_, back) => ({
    day: addDays(today, -back),
    harderThanUsual: ups(back) - 2,
  }))
  const days = Array.from({ length: 182 }, (_, back) => addDays(today, -back))
  const started = workedMs()
  const readings = wellnessReadings(
    [
      { tracker: 'eight_sleep', nights: blind },
      { tracker: 'oura', nights: telling },
    ],
    days,
    rides,
  )
  expect(workedMs() - started).toBeLessThan(2000)
  expect(readings[0]?.measures.heartRate).toMatchObject({ lead: 'oura', leadWhy: 'matched_rides' })
})

it('rides are rated against their kind, and trends need enough nights', () => {
  const rides = [3, 3, 3, 5, 1].map((rpe, index) => ({ day: today, rpe, kind: index < 4 ? 2 : 4 }))
  expect(rateRides(rides).map(({ harderThanUsual }) => harderThanUsual)).toEqual([-0.5, -0.5, -0.5, 1.5, -2])
  const series = [10, 20, 30].map((value, index) => ({ day: addDays(today, index - 2), value }))
  expect(rollingMeans(series, 3).map(({ value }) => value)).toEqual([undefined, undefined, 20])
  const band = rollingBands(series, 3, { minNights: 3, at: [today] })[0]?.band
  expect(band).toEqual({ lower: 14, upper: 26 })
  expect(nightFlags({ hrvMs: 13, respiratoryRate: 26.5 }, { hrv: band, breathing: band })).toEqual([
    'hrv-under-range',
    'breathing-over-range',
  ])
})
