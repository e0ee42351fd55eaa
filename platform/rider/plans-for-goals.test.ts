import { expect, it } from 'vitest'
import { observable } from '#core/base/observable-value.ts'
import type { Plan, PlanSummary } from '#core/contract/records/plan-records.ts'
import type { LibraryImportStatus } from '#core/contract/records/session-state.ts'
import { plansForGoals } from './plans-for-goals.ts'

const summary = (id: string, more: Partial<PlanSummary> = {}): PlanSummary => ({
  id,
  name: 'General build, Mid',
  volume: 'mid',
  phase: 'build',
  categoryPath: ['Build', 'General build'],
  description: '',
  discipline: 'cycling',
  isPolarized: false,
  isMasters: false,
  weekCount: 8,
  workoutCount: 32,
  runningCount: 0,
  swimmingCount: 0,
  hoursPerWeek: 5.3,
  cyclingSeconds: 0,
  cyclingLoad: 0,
  weekLoad: [],
  ...more,
})

it('plans that can lead to a goal are read once for as long as the library stays', async () => {
  const library = observable<LibraryImportStatus>({ state: 'idle' })
  const { volume: _, ...withoutVolume } = summary('pln_any')
  const plans = [
    summary('pln_1'),
    summary('pln_old', { collection: 'legacy' }),
    summary('pln_three', { discipline: 'triathlon' }),
    summary('pln_odd', { categoryPath: ['Build', 'Mountains'] }),
    withoutVolume,
  ]
  const read: string[] = []
  const weeks = [{ items: [{ day: 1 }, { day: 1 }, { day: 3 }] }, { items: [{ day: 2 }] }]
  const offered = plansForGoals({
    library,
    list: async () => ({ categories: [], plans }),
    get: async (id) => {
      read.push(id)
      return { ...summary(id), weeks } as unknown as Plan
    },
  })
  const expected = {
    id: 'pln_1',
    name: 'General build, Mid',
    categoryKey: 'build/general',
    volume: 'mid',
    masters: false,
    weekCount: 8,
    hoursPerWeek: 5.3,
    daysPerWeek: 2,
    planDays: [1, 2, 3],
  }
  expect(await Promise.all([offered(), offered()])).toEqual([[expected], [expected]])
  expect(read).toEqual(['pln_1'])
  library.set({ state: 'importing', scanned: 0, total: 1 })
  await offered()
  expect(read).toEqual(['pln_1', 'pln_1'])
})
