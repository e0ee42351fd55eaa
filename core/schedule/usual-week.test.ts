import { expect, it } from 'vitest'
import type { WeekSlot } from '../contract/records/athlete-records.ts'
import { fitsWeekSlot, ridingWeekdays, weekSlotOf } from './usual-week.ts'

const slot = (weekday: number, fields: Partial<WeekSlot> = {}): WeekSlot => ({
  id: `ws_${weekday}`,
  weekday,
  kind: 'ride',
  source: 'asked',
  createdAt: '2026-10-01T00:00:00.000Z',
  updatedAt: '2026-10-01T00:00:00.000Z',
  ...fields,
})

it('a ride fits a day by its minutes, and the first slot of a weekday counts', () => {
  const later = slot(1, { kind: 'off', createdAt: '2026-10-02T00:00:00.000Z' })
  const first = slot(1, { minutes: 45 })
  expect(weekSlotOf([later, first], 1)).toBe(first)
  expect(ridingWeekdays([later, first, slot(6, { kind: 'off' })])).toEqual([1])
  const tooLong = fitsWeekSlot(3600, first)
  expect(tooLong).toEqual({ fits: false, slotMinutes: 45, overBySeconds: 900 })
  expect(fitsWeekSlot(9000, later)).toEqual({ fits: true })
})
