import { expect, it } from 'vitest'
import {
  addMonths,
  formatDateRange,
  formatOnDay,
  formatRelativeDay,
  formatShortDate,
  monthGridRange,
} from '../base/day-words.ts'
import { present } from '../base/present.ts'
import { rideMetrics } from '../training/rides/ride-metrics.ts'
import {
  daysInWords,
  formatClock,
  formatDuration,
  formatMinutes,
  formatRideMinutes,
  formatShortDuration,
} from './durations.ts'
import { effortWord } from './efforts.ts'
import { formatClockTime, weightWords } from './measures.ts'
import { numberWord } from './numbers.ts'
import { joinWithAnd } from './phrases.ts'
import { cutShortWords } from './rides.ts'

it('writes lengths', () => {
  expect([0, 29, 89, 1790, 3599, 3690, 5400].map(formatDuration)).toEqual([
    '0 min',
    '0 min',
    '1 min',
    '30 min',
    '1 h',
    '1 h 2 min',
    '1 h 30 min',
  ])
  expect([65, 3725, 59.6, -4, Number.NaN].map(formatClock)).toEqual([
    '1:05',
    '1:02:05',
    '1:00',
    '0:00',
    '0:00',
  ])
  expect([45, 60, 75].map(formatRideMinutes)).toEqual(['45 min', '1 h', '1 h 15'])
  expect([0, 12, 30].map(formatShortDuration)).toEqual(['0 min', '12 s', '1 min'])
  expect([45, 60, 65].map(formatMinutes)).toEqual(['45 min', '60 min', '1 h 05'])
  expect([0, 1, 13, 14, 60, 61, 547, 548].map(daysInWords)).toEqual([
    'No days',
    'One day',
    '13 days',
    'Two weeks',
    'Nine weeks',
    'Two months',
    '18 months',
    'Two years',
  ])
})

it('says how far a ride came that ended early', () => {
  const words = (durationSeconds: number, plannedSeconds?: number, endedEarly = true) => {
    const metrics = { ...rideMetrics([], 250), durationSeconds }
    return cutShortWords(present({ endedEarly, metrics, plannedSeconds }))
  }
  expect([words(1790, 2700), words(20, 2700), words(3900, 3600), words(600)]).toEqual([
    'Stopped at 30 of 45 min',
    'Stopped at 20 s of 45 min',
    'Cut short',
    'Cut short',
  ])
  // skipped to the end
  expect(words(600, 3600, false)).toBe('Rode 10 of 60 min')
})

it('writes days as a rider says them', () => {
  const today = '2026-01-05'
  const short = (day: string) => formatShortDate(day, today)
  expect(['2026-01-05', '2026-03-09', '2025-12-31'].map(short)).toEqual([
    'Mon 5 Jan',
    'Mon 9 Mar',
    '31 Dec 25',
  ])
  expect(formatShortDate('2026-02-01', '2026-03-05')).toBe('1 Feb')
  const relative = ['2026-01-04', '2026-01-06', '2026-01-11', '2026-01-12', '2025-12-29']
  expect(relative.map((day) => formatRelativeDay(day, today))).toEqual([
    'yesterday',
    'tomorrow',
    'Sunday',
    'Monday 12 January',
    'Monday 29 December 2025',
  ])
  expect(['2026-01-06', '2026-01-09'].map((day) => formatOnDay(day, today))).toEqual([
    'tomorrow',
    'on Friday',
  ])
  expect(formatDateRange('2026-01-05', '2026-01-11', today)).toBe('Mon 5 – Sun 11 Jan')
  expect(formatDateRange('2024-01-05', '2024-01-11', today)).toBe('5 – 11 Jan 24')
  expect(formatDateRange('2024-12-30', '2025-01-03', today)).toBe('30 Dec 24 – 3 Jan 25')
  expect([addMonths('2026-01-31', -1), addMonths('2026-12-05', 1)]).toEqual(['2025-12-01', '2027-01-01'])
  expect(monthGridRange('2026-01-05')).toEqual({ from: '2025-12-29', to: '2026-02-01' })
})

it('writes numbers and lists', () => {
  expect([0, 20, 21, 3.5].map(numberWord)).toEqual(['zero', 'twenty', '21', '3.5'])
  expect([[], ['a'], ['a', 'b', 'c']].map(joinWithAnd)).toEqual(['', 'a', 'a, b and c'])
})

it('writes weights and times of day as the rider chose', () => {
  expect([weightWords(72.04, 'kg'), weightWords(72.46, 'kg'), weightWords(72, 'lb')]).toEqual([
    '72 kg',
    '72.5 kg',
    '159 lb',
  ])
  const times = ['2026-01-05T23:05:00.000Z', '2026-01-05T11:30:00.000Z', '2026-01-05T04:45:00.000Z']
  expect(times.map((time) => formatClockTime(time, '24h'))).toEqual(['00:05', '12:30', '05:45'])
  expect(times.map((time) => formatClockTime(time, '12h'))).toEqual(['12:05 AM', '12:30 PM', '5:45 AM'])
})

it('calls an effort by the figure that stands beside it', () => {
  expect([0.644, 0.6474, 0.65, 0.796, 0.9].map(effortWord)).toEqual([
    'easy',
    'steady',
    'steady',
    'hard',
    'very hard',
  ])
})
