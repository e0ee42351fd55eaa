import { expect, it } from 'vitest'
import { addDays } from '../base/days.ts'
import { wellnessReadingsOn } from '../schedule/night-readings.ts'
import type { TrackerNight } from '../schedule/tracker-readings.ts'
import {
  countedTrackersLine,
  readingChangeWords,
  readingHeadline,
  readingSpreadLine,
  readingWithoutTrackerLine,
  trackerStateLine,
} from './night-readings.ts'

const today = '2026-10-07'

/** Eight hours of sleep at 50 ms, and a last night that differs. */
function measuresOf(count: number, last: Partial<TrackerNight>) {
  const nights = Array.from({ length: count }, (_, back) => ({
    ...{ day: addDays(today, -back), sleepSeconds: 28_800, hrvMs: 50 },
    ...(back === 0 ? last : {}),
  }))
  return wellnessReadingsOn([{ tracker: 'oura', nights }], today).measures
}

it('words a night against the usual ones', () => {
  const { hrv, asleep, breathing } = measuresOf(20, { hrvMs: 55, sleepSeconds: 21_600 })
  expect(readingHeadline(hrv, true)).toBe('HRV last night: 55 ms, about 9% over your usual')
  expect(readingHeadline(asleep, true)).toBe('Time asleep: 6 h 00, about 1 h 55 less than your usual')
  expect(readingHeadline(breathing, true)).toBe('Breathing last night: still learning')
  expect(readingChangeWords(asleep)).toBe('you slept about 1 h 55 less than usual')
  expect(readingChangeWords(measuresOf(20, {}).hrv)).toBe('your HRV was about your usual')
  expect(readingWithoutTrackerLine(hrv, 'eight_sleep')).toBe(
    '55 ms, about 9% over your usual, from your ring alone.',
  )
})

it('says from when on a tracker tells more', () => {
  const { hrv } = measuresOf(25, {})
  expect(readingSpreadLine(hrv, today, today)).toBe(
    'About your usual. Your normal spread shows from Saturday',
  )
  const learning = measuresOf(10, {}).hrv.trackers[0]!
  expect(trackerStateLine(learning, today, today)).toBe('Ormelo can start using these readings from Sunday')
  expect(countedTrackersLine([hrv])).toBe('From Oura')
  expect(countedTrackersLine([measuresOf(10, {}).hrv])).toBeUndefined()
})
