import { expect, it } from 'vitest'
import type { Plan } from '../contract/records/plan-records.ts'
import { planWeekNumber } from './plan-position.ts'

it('counts the weeks of a plan as they are ridden, not as they were written', () => {
  const items = [0, 2, 4].map((day) => ({ day }))
  const plan = { weeks: [{ items }, { items: items.slice(1) }] } as unknown as Plan
  expect(planWeekNumber(plan, { slot: 6, weekNumber: 4 })).toBe(3)
  expect(planWeekNumber(plan, { weekNumber: 4 })).toBe(4)
  // it has left the library
  expect(planWeekNumber(undefined, { slot: 6, weekNumber: 4 })).toBe(4)
})
