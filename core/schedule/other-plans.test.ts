import { expect, it } from 'vitest'
import type { PlanSummary } from '../contract/records/plan-records.ts'
import type { GoalRoute } from '../training/goals/goal-route.ts'
import { otherPlans } from './other-plans.ts'

const plan = (name: string, more: Partial<PlanSummary> = {}): PlanSummary => ({
  ...{ id: name, name, phase: 'build', categoryPath: ['Build', 'General build'], description: '' },
  ...{ discipline: 'cycling', isPolarized: false, isMasters: false, weekCount: 8, workoutCount: 24 },
  ...{ runningCount: 0, swimmingCount: 0, cyclingSeconds: 0, cyclingLoad: 0, weekLoad: [] },
  ...more,
})

it('offers plans like those that are suggested first, the nearest in hours before others', () => {
  const sustained = { categoryPath: ['Build', 'Sustained power'] }
  const library = [
    plan('base', { phase: 'base', categoryPath: ['Base', 'Base'], hoursPerWeek: 4 }),
    plan('general long', { hoursPerWeek: 8 }),
    plan('general', { hoursPerWeek: 5 }),
    plan('sustained long', { ...sustained, hoursPerWeek: 8 }),
    plan('suggested', { ...sustained, hoursPerWeek: 4 }),
    plan('masters', { isMasters: true }),
    plan('three sports', { discipline: 'triathlon' }),
    plan('older', { collection: 'legacy' }),
    plan('one week', { weekCount: 1 }),
  ]
  const route = {
    plans: [{ categoryKey: 'build/sustained', plan: { id: 'suggested', hoursPerWeek: 4 } }],
  } as unknown as GoalRoute
  const names = (...given: Parameters<typeof otherPlans>) => otherPlans(...given).map(({ name }) => name)
  expect(names(library, route)).toEqual(['sustained long', 'general', 'general long', 'base'])
  expect(names(library, undefined, 2)).toEqual(['general', 'base'])
})
