import { expect, it } from 'vitest'
import type { WeekSlot } from '../contract/records/athlete-records.ts'
import { describePlanReplacement } from '../words/plans.ts'
import { initialPlanDays, nextMonday, startDateError } from './plan-start.ts'
import { findRidesThatDoNotFit } from './rides-that-do-not-fit.ts'

const at = '2026-01-01T00:00:00.000Z'
const slot = (weekday: number, fields: Partial<WeekSlot> = {}): WeekSlot => ({
  ...{ id: `ws_${weekday}`, weekday, kind: 'ride', source: 'asked', createdAt: at, updatedAt: at },
  ...fields,
})

it("picks the days with the most room, or the plan's own when the rider's week has too few", () => {
  const week = [
    slot(0, { minutes: 45 }),
    slot(2, { kind: 'off' }),
    slot(3, { minutes: 60 }),
    slot(4, { minutes: 60 }),
    slot(6, { longRide: 'most' }),
  ]
  expect(initialPlanDays(week, [1, 3, 5], 3)).toEqual([3, 4, 6])
  expect(initialPlanDays(week, [1, 2, 3, 5, 6], 5)).toEqual([1, 2, 3, 5, 6])
  expect(initialPlanDays([], [0, 2, 4, 6], 3)).toEqual([0, 2, 4])
})

it('begins on a coming day', () => {
  expect(nextMonday('2026-01-04')).toBe('2026-01-05')
  expect(nextMonday('2026-01-05')).toBe('2026-01-12')
  expect(startDateError('', '2026-01-05')).toBe('Pick a start date.')
  expect(startDateError('2026-01-04', '2026-01-05')).toBe('Pick today or a later day.')
  expect(startDateError('2026-01-05', '2026-01-05')).toBeUndefined()
  expect(describePlanReplacement('2026-01-06', 1, '2026-01-05')).toBe(
    'Starting this plan removes its 1 remaining workout from tomorrow onward. Rides you have done stay.',
  )
})

it('finds the days whose rides are longer than the rider has', () => {
  const ride = (date: string, minutes: number, activity: 'cycling' | 'running' = 'cycling') => {
    return { date, activity, durationSeconds: minutes * 60 }
  }
  const rows = [
    ...[ride('2026-01-05', 60), ride('2026-01-12', 45), ride('2026-01-19', 75)],
    ...[ride('2026-01-06', 90), ride('2026-01-07', 90), ride('2026-01-08', 90, 'running')],
  ]
  const week = [slot(0, { minutes: 45 }), slot(1), slot(2, { minutes: 90 }), slot(3, { minutes: 30 })]
  expect(findRidesThatDoNotFit(rows, week)).toEqual([
    { weekday: 0, longestSeconds: 4500, slotMinutes: 45, over: 2, total: 3 },
  ])
})
