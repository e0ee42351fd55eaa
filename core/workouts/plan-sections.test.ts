/*
 * Checks the grouping and order of plans with one list that mixes ordinary, stray and looping
 * categories. The two helpers fill in the required fields, so each case states only what matters
 * to it.
 */
import { expect, it } from 'vitest'
import type { PlanCategory, PlanSummary } from '../contract/records/plan-records.ts'
import { groupPlansByPhase } from './plan-sections.ts'

/**
 * The id is also the name, so a group's title tells which category it came from.
 */
function category(id: string, sortOrder: number, parentId?: string): PlanCategory {
  const times = { createdAt: '', updatedAt: '' }
  return {
    id,
    phase: 'base',
    name: id,
    description: '',
    sortOrder,
    ...(parentId ? { parentId } : {}),
    ...times,
  }
}

function plan(name: string, fields: Partial<PlanSummary> = {}): PlanSummary {
  const counts = { weekCount: 8, workoutCount: 24, runningCount: 0, swimmingCount: 0 }
  const totals = { cyclingSeconds: 0, cyclingLoad: 0, weekLoad: [] }
  const kind = { phase: 'base', discipline: 'cycling', isPolarized: false, isMasters: false } as const
  // The given fields come last and replace the defaults.
  return { id: name, name, description: '', categoryPath: [], ...kind, ...counts, ...totals, ...fields }
}

it("orders the library's plans by their place among the categories, then by volume", () => {
  const categories = [
    category('Root', 1),
    category('Second', 2, 'Root'),
    category('First', 1, 'Root'),
    // each the other's parent: stored data may hold it, and the page must not hang on it
    category('Loop', 3, 'Back'),
    category('Back', 9, 'Loop'),
  ]
  const plans = [
    plan('Stray', { categoryPath: ['Elsewhere', 'Odd ones'] }),
    plan('Looped', { categoryId: 'Loop' }),
    plan('High', { categoryId: 'Second', volume: 'high' }),
    plan('Low', { categoryId: 'Second', volume: 'low' }),
    plan('Any', { categoryId: 'First' }),
    plan('Peak', { phase: 'specialty' }),
  ]
  const sections = groupPlansByPhase({ categories, plans })
  // Build has no plans and gets no section. Specialty has no category here, so its title is the
  // built-in one.
  expect(sections.map(({ title }) => title)).toEqual(['Root', 'Specialty'])
  const groups = sections[0]?.categories.map((group) => [group.title, ...group.plans.map(({ name }) => name)])
  // The places compared are 1,1 for First, 1,2 for Second and 9,3 for Loop; the stray plan has no
  // known category and comes last.
  expect(groups).toEqual([
    ['First', 'Any'],
    ['Second', 'Low', 'High'],
    ['Loop', 'Looped'],
    ['Odd ones', 'Stray'],
  ])
})
