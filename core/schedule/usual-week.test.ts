import { expect, it } from 'vitest'
import { testSlot } from '../testing/test-slot.ts'
import { fitsWeekSlot, ridingWeekdays, weekSlotOf } from './usual-week.ts'

it('a ride fits a day by its minutes, and the first slot of a weekday counts', () => {
  const later = testSlot(1, { kind: 'off', createdAt: '2026-10-02T00:00:00.000Z' })
  const first = testSlot(1, { minutes: 45 })
  expect(weekSlotOf([later, first], 1)).toBe(first)
  expect(ridingWeekdays([later, first, testSlot(6, { kind: 'off' })])).toEqual([1])
  const tooLong = fitsWeekSlot(3600, first)
  expect(tooLong).toEqual({ fits: false, slotMinutes: 45, overBySeconds: 900 })
  expect(fitsWeekSlot(9000, later)).toEqual({ fits: true })
})
