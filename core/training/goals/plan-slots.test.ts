import { expect, it } from 'vitest'
import { layoutPlanSlots, planDayNumbers, planDaysPerWeek } from './plan-slots.ts'

it('a plan keeps the order of its days, not their numbers', () => {
  const item = (day: number, position = 0) => ({ day, position })
  const weeks = [
    { number: 1, items: [item(6), item(2, 2), item(4), item(2, 1)] },
    { number: 2, items: [item(1), item(3), item(5)] },
    { number: 3, items: [item(5), item(1)] },
  ]
  const slots = layoutPlanSlots({ weeks, weekdays: [4, 0, 2], start: '2026-10-07' })
  expect(slots.map((slot) => [slot.weekNumber, slot.slot, slot.date, slot.position])).toEqual([
    [1, 0, '2026-10-07', 1],
    [1, 0, '2026-10-07', 2],
    [1, 1, '2026-10-09', 0],
    [1, 2, '2026-10-12', 0],
    [2, 3, '2026-10-14', 0],
    [2, 4, '2026-10-16', 0],
    [2, 5, '2026-10-19', 0],
    [3, 6, '2026-10-21', 0],
    [3, 7, '2026-10-23', 0],
  ])
  const fromSunday = layoutPlanSlots({ weeks, weekdays: [0, 2, 6], start: '2026-10-11' })
  expect(fromSunday.slice(0, 4).map(({ date }) => date.slice(5))).toEqual([
    '10-11',
    '10-11',
    '10-12',
    '10-14',
  ])
  expect(() => layoutPlanSlots({ weeks, weekdays: [0, 2], start: '2026-10-07' })).toThrow('Pick 3 days')
  expect([planDaysPerWeek([]), planDayNumbers(weeks)]).toEqual([0, [1, 2, 3, 4, 5, 6]])
})
