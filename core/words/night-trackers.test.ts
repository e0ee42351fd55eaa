import { expect, it } from 'vitest'
import { addDays } from '../base/days.ts'
import { inOneUnit, wellnessReadings } from '../nights/night-readings.ts'
import type { NightTracker, TrackerNight, TrackerNights } from '../nights/tracker-readings.ts'
import {
  combiningExplanation,
  leadTrackerWords,
  trackerAdvice,
  trackerStatus,
  trackersAgreeWords,
} from './night-trackers.ts'

const today = '2026-10-07'

function trackerWith(tracker: NightTracker, count: number, night: (back: number) => Partial<TrackerNight>) {
  const nights = Array.from({ length: count }, (_, back) => ({ day: addDays(today, -back), ...night(back) }))
  return { tracker, nights } satisfies TrackerNights
}

const ring = trackerWith('oura', 60, (back) => ({ restingHeartRate: back === 0 ? 56 : 50 + (back % 3) }))
const bed = (last: number) =>
  trackerWith('sleep_number', 30, (back) => ({ restingHeartRate: back === 0 ? last : 60 + (back % 3) }))

it('explains how two trackers came to one reading', () => {
  const [night] = wellnessReadings([ring, bed(66)], [today])
  const { heartRate } = night!.measures
  expect(leadTrackerWords(heartRate, 0)).toBe('Your ring counted most, because it has the most nights.')
  expect(trackersAgreeWords(heartRate)).toBe(
    'Both trackers had your heart rate overnight over their usual, so they agree.',
  )
  expect(combiningExplanation(heartRate)[1]).toMatch(
    /^For this night’s heart rate overnight, 59% came from your ring and 41% from your bed\. /,
  )
  expect(trackerAdvice(heartRate)).toMatch(/^Your bed can count more as it records more nights\. /)
  expect(trackerStatus('oura', night, 0, today)).toEqual({
    line: 'Counts most for heart rate, because it has the most nights.',
    tag: 'Counts most',
  })
  expect(trackerStatus('sleep_number', night, 0, today)).toEqual({
    line: 'Used at about a third of the weight, more with every night it records.',
    tag: 'Used',
  })
  expect(trackerStatus('oura', night, 4, today)).toEqual({
    line: 'It will be used starting Sunday.',
    tag: 'Too new',
  })
  expect(trackerStatus('eight_sleep', night, 0, addDays(today, 300)).line).toBe('Not used for that night.')
})

it('says so when they disagree', () => {
  const { heartRate } = wellnessReadings([ring, bed(54)], [today])[0]!.measures
  expect(trackersAgreeWords(heartRate)).toMatch(
    /^Your ring recorded your heart rate overnight over your usual, while your bed recorded under your usual\. /,
  )
  expect(trackerAdvice(heartRate)).toBe(
    'Mark a reading as wrong to leave that tracker out for this night only.',
  )
})

it('keeps to one tracker’s numbers while the lead changes from night to night', () => {
  // the ring rests every fifth night, and the bed then leads with numbers that are ten higher
  const worn = trackerWith('oura', 400, (back) => ({ restingHeartRate: 50 + (back % 3) }))
  const resting = { ...worn, nights: worn.nights.filter((_, back) => back % 5 !== 0) }
  const days = Array.from({ length: 10 }, (_, back) => addDays(today, back - 10))
  const trackers = [resting, bed(61)]
  const nights = wellnessReadings(trackers, days)
  expect(new Set(nights.map(({ measures }) => measures.heartRate.lead)).size).toBe(2)
  const values = inOneUnit(nights, 'heartRate', trackers).map((reading) => reading!.value)
  expect(Math.max(...values) - Math.min(...values)).toBeLessThan(4)
})
