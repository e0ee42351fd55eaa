import { expect, it } from 'vitest'
import { newId } from '#core/base/ids.ts'
import { openTestDatabase } from '../testing/test-database.ts'
import { testWorkout } from '../testing/test-workout.ts'
import { importPlanCatalog, importPlans } from './plan-import.ts'
import { createPlanStore } from './plan-store.ts'
import { createWorkoutStore } from './workout-store.ts'

const bytes = (seed: number) => new Uint8Array(11).fill(seed)
const id = (kind: Parameters<typeof newId>[0], seed: number) => newId(kind, 0, bytes(seed))
const weekdays = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday']
const workoutId = id('workout', 1)

const item = (seed: number, activity = 'cycling') => ({
  id: id('planItem', seed),
  kind: 'workout',
  openType: 'none',
  activity,
  workout: { id: workoutId, name: 'Ride &amp; rest', durationSeconds: 3600, load: 40, isOutside: false },
})
const week = (number: number, items: readonly unknown[] = [], seed = number) => ({
  id: id('planWeek', seed),
  number,
  isRecoveryWeek: false,
  totals: { cyclingSeconds: 3600, cyclingLoad: 40 * number, itemCount: items.length },
  days: weekdays.map((day, index) => ({ day, items: index === 2 ? items : [] })),
})
const plan = (seed: number, categoryIds: readonly string[], fields: object = {}) => ({
  schemaVersion: 3,
  id: id('plan', seed),
  name: `Plan ${seed}`,
  phase: 'base',
  category: { path: categoryIds.map((_, index) => `Level ${index}`), ids: categoryIds },
  descriptionHtml: '<p>Ride.</p>',
  isTriathlonPlan: false,
  isMastersPlan: false,
  isPolarizedPlan: true,
  summary: {
    weekCount: 2,
    cyclingWorkoutCount: 2,
    runningActivityCount: 1,
    swimmingActivityCount: 0,
    totalCyclingSeconds: 7200,
    totalCyclingLoad: 120,
  },
  weeks: [week(1, [item(1), item(2, 'running')]), week(2)],
  ...fields,
})
const fileOf = (content: object) => ({ name: 'plan.json', text: JSON.stringify(content) })

const [root, modern, old] = [1, 2, 3].map((seed) => id('planCategory', seed)) as [string, string, string]
const category = (categoryId: string, name: string, subcategories: readonly unknown[] = []) => ({
  id: categoryId,
  name,
  planIds: [],
  subcategories,
})
const catalog = JSON.stringify({
  schemaVersion: 3,
  phases: [
    {
      phase: 'base',
      categories: [
        category(root, 'Base', [category(old, 'Old'), category(modern, 'Modern')]),
        category(id('planCategory', 9), 'Second tree'),
      ],
    },
  ],
})

it('stores plans with their weeks, and lists what leads to a plan that is still offered', async () => {
  const db = await openTestDatabase()
  const plans = createPlanStore({ db })
  await createWorkoutStore({ db }).upsert(testWorkout(workoutId, 60))

  const files = [
    fileOf(plan(1, [root, modern])),
    fileOf(plan(2, [root, old], { collection: 'legacy', weeks: [week(1, [item(3)], 8)] })),
  ]
  expect(await importPlans(plans, files)).toMatchObject({ added: 2, failures: [] })
  expect((await plans.list()).plans).toMatchObject([
    { name: 'Plan 1', weekLoad: [40, 80], isPolarized: true },
  ])

  // the same file means another plan once its category is there
  expect(await importPlanCatalog(plans, catalog)).toBe(3)
  expect(await importPlans(plans, files)).toMatchObject({ updated: 2 })
  expect(await importPlans(plans, files)).toMatchObject({ unchanged: 2 })
  const { categories } = await plans.list()
  expect(categories.map(({ name, parentId }) => [name, parentId])).toEqual([
    ['Base', undefined],
    ['Modern', root],
  ])

  const read = await plans.get(id('plan', 1))
  expect(read).toMatchObject({
    description: 'Ride.',
    categoryId: modern,
    weeks: [{ name: 'Week 1' }, { items: [] }],
  })
  const [ride, run] = read?.weeks[0]?.items ?? []
  expect(ride).toMatchObject({
    day: 2,
    position: 0,
    name: 'Ride & rest',
    workout: { id: workoutId, dominantZone: 2 },
  })
  expect(run).toMatchObject({ position: 1, activity: 'running' })
  expect(run).not.toHaveProperty('workoutId')

  await plans.removeCategories([modern])
  expect(await plans.get(id('plan', 1))).not.toHaveProperty('categoryId')
  await plans.remove(id('plan', 1))
  expect(await db.query('SELECT DISTINCT plan_id FROM plan_item')).toEqual([{ plan_id: id('plan', 2) }])
})

it.each([
  [{ schemaVersion: 2 }, 'schemaVersion: expected 3, got 2'],
  [{ phase: 'peak' }, 'phase: unknown phase "peak"'],
  [{ category: { path: ['a'], ids: [root, old] } }, 'category.ids: expected 1 ids, got 2'],
  [{ weeks: [week(1), week(3)] }, 'weeks[1].number: expected 2, got 3'],
  [{ weeks: [week(1, [item(1, 'rowing')])] }, 'weeks[0].days[2].items[0].activity: unknown "rowing"'],
  [
    { weeks: [week(1, [{ ...item(1), workout: { ...item(1).workout, zoneId: root } }])] },
    'weeks[0].days[2].items[0].workout.zoneId: expected a trainingZone id',
  ],
])('names the place of a fault in %j', async (fields, message) => {
  const plans = createPlanStore({ db: await openTestDatabase() })
  const report = await importPlans(plans, [fileOf(plan(1, [root], fields))])
  expect(report.failures).toEqual([{ name: 'plan.json', message }])
})
