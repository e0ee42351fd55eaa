import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { setSyncState, syncStateKeys } from '../sync/sync-state.ts'
import { openTestDatabase, testFolder } from '../testing/test-database.ts'
import { testWorkout } from '../testing/test-workout.ts'
import { readBundledCatalog } from './bundled-catalog.ts'
import { seedLibrary } from './seed-library.ts'
import { createWorkoutStore } from './workout-store.ts'

const workouts = Array.from({ length: 50 }, (_, place) => ({
  name: `${place}.zwo`,
  text: `<workout_file><name>${place}</name><workout><SteadyState Duration="600" Power="0.6"/></workout></workout_file>`,
}))
const seeds = { workouts, plans: [] }

it('fills an empty library, and goes on when it was cut short', async () => {
  const db = await openTestDatabase()
  const progress: string[] = []
  const seed = (count: number) =>
    seedLibrary(db, { ...seeds, workouts: workouts.slice(0, count) }, (now) =>
      progress.push(now.state === 'importing' ? `${now.done}/${now.total}` : now.state),
    )
  expect(await seed(45)).toBe(45)
  expect(progress).toEqual(['0/45', '40/45', '45/45', 'ready'])
  expect(await seed(50)).toBe(0)
  await setSyncState(db, syncStateKeys.catalogSeed, 'started')
  expect(await seed(50)).toBe(5)
})

it('brings in what a later version of the library changed, without a word and with the ids that plans name', async () => {
  const db = await openTestDatabase()
  const store = createWorkoutStore({ db })
  await seedLibrary(db, { ...seeds, stamp: 'old' }, () => {})
  const before = (await store.list({ search: '49' })).items[0]
  const changed = { ...workouts[49]!, text: workouts[49]!.text.replace('0.6', '0.7') }
  const later = { workouts: [...workouts.slice(0, 49), changed], plans: [], stamp: 'new' }
  const progress: unknown[] = []
  const seed = () => seedLibrary(db, later, (now) => progress.push(now))
  expect([await seed(), await seed(), progress]).toEqual([1, 0, []])
  expect(await store.get(before!.id)).toMatchObject({ name: '49', weightedPct: 70 })
})

it('leaves a library alone that came from the server', async () => {
  const db = await openTestDatabase()
  await createWorkoutStore({ db }).upsert(testWorkout('wo_1', 60))
  expect(await seedLibrary(db, seeds, () => {})).toBe(0)
})

it('reads the library from the application’s resources or from the source tree', async () => {
  const folder = testFolder()
  const places = { resourcesPath: folder, seedsDir: folder }
  const read = async (packaged: boolean) => {
    const { stamp, ...catalog } = (await readBundledCatalog({ ...places, packaged })) ?? {}
    expect(stamp && (await readBundledCatalog({ ...places, packaged }, stamp))).toBeUndefined()
    return stamp && catalog
  }
  expect([await read(true), await read(false)]).toEqual([undefined, undefined])
  writeFileSync(join(folder, 'catalog.json'), JSON.stringify(seeds))
  expect(await read(true)).toEqual(seeds)

  const plan = 'base-pln_00VYA12XjeBbC8i3bbES.json'
  mkdirSync(join(folder, 'plans'))
  for (const name of [plan, 'notes.json', 'plan-catalog.json'])
    writeFileSync(join(folder, 'plans', name), name)
  expect(await read(false)).toBeUndefined()
  mkdirSync(join(folder, 'workouts'))
  for (const name of ['b.zwo', 'a.zwo', 'c.ZWO']) writeFileSync(join(folder, 'workouts', name), name)
  const file = (name: string) => ({ name, text: name })
  expect(await read(false)).toEqual({
    workouts: [file('a.zwo'), file('b.zwo')],
    plans: [file(plan)],
    planCatalog: file('plan-catalog.json'),
  })
})
