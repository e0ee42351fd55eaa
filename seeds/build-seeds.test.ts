/*
 * Builds the seed library into a temporary folder, imports it into a new database in that folder,
 * and checks what the stores then return. The setup runs once and leaves two things that the tests
 * share: the open database and the list of workouts in a fixed order. Some tests look at that list
 * alone, others go back to the stores for plans and searches. The setup itself fails if any
 * workout or plan is refused on import.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { migrate } from '#account/database/migrate.ts'
import { type AccountDatabase, openAccountDatabase } from '#account/database/open-database.ts'
import { readBundledCatalog } from '#account/library/bundled-catalog.ts'
import { importPlanCatalog, importPlans } from '#account/library/plan-import.ts'
import { createPlanStore } from '#account/library/plan-store.ts'
import { importZwoWorkouts } from '#account/library/workout-import.ts'
import { createWorkoutStore } from '#account/library/workout-store.ts'
import { Workout } from '#core/contract/records/workout-records.ts'
import { easierRides } from '#core/schedule/easier-ride.ts'
import { plannedRideOf } from '#core/schedule/planned-ride.ts'
import { volumeOfHours } from '#core/training/goals/plan-picking.ts'
import { catalogZoneOf } from '#core/workouts/catalog-zones.ts'
import { familyById, familyByKey } from '#core/workouts/family-catalog.ts'
import { plannedChanges } from '#platform/schedule/planned-changes.ts'
import { buildSeeds } from './build-seeds.ts'

let folder = ''
let db: AccountDatabase
const workouts: Workout[] = []

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'seeds-'))
  // The database file can only go into the folder after this call, because buildSeeds deletes its
  // target folder before it writes.
  await buildSeeds(folder)
  db = openAccountDatabase(join(folder, 'account.db'))
  await migrate(db)

  const seeds = await readBundledCatalog({ packaged: false, resourcesPath: '', seedsDir: folder })
  const workoutReport = await db.transaction((tx) => importZwoWorkouts(tx, seeds!.workouts))
  const plans = createPlanStore({ db })
  await importPlanCatalog(plans, seeds!.planCatalog!.text)
  const planReport = await importPlans(plans, seeds!.plans)
  expect([...workoutReport.failures, ...planReport.failures]).toEqual([])

  const store = createWorkoutStore({ db })
  // The order carries meaning: the rungs of one family at one length stand side by side, lowest
  // first, so that a test can take the entry before a workout as the rung below it.
  for (const { id } of await db.query('SELECT id FROM workout ORDER BY duration_seconds, family_id, rung')) {
    const workout = (await store.get(String(id)))!
    Workout.parse(workout)
    workouts.push(workout)
  }
}, 120_000)

afterAll(async () => {
  db.close()
  await rm(folder, { recursive: true })
})

it('gives every workout a name of its own and the length that its name states, in their order', async () => {
  // Workouts of this family carry the bare family name at every length, so they would count as
  // duplicates.
  const alone = workouts.filter((workout) => workout.familyId !== familyByKey('endurance-held')!.id)
  expect(new Set(alone.map((workout) => workout.name)).size).toBe(alone.length)
  const wrong = workouts.filter(({ name, durationSeconds }) => {
    // Only digits at the very end count as a length: "Ambush 75" must last 75 × 60 = 4500 seconds,
    // while a name without such digits is passed over.
    const minutes = /\d+$/.exec(name)?.[0]
    return minutes !== undefined && Number(minutes) * 60 !== durationSeconds
  })
  expect(wrong).toEqual([])
  const { items } = await createWorkoutStore({ db }).list({ search: 'Ambush' })
  // One joined string checks the order too. Sorted as plain text, "Ambush 105" would come before
  // "Ambush 60".
  expect(items.map(({ name }) => name).join(', ')).toBe(
    'Ambush 60, Ambush 75, Ambush 90, Ambush 105, Ambush 120',
  )
})

it('trains what the family trains, and never easier on a higher rung', () => {
  const strays = workouts.filter((workout) => {
    const family = familyById(workout.familyId ?? '')
    return family && !family.zoneIds.includes(catalogZoneOf(workout).id)
  })
  expect(strays.map((workout) => workout.name)).toEqual([])
  // A higher rung may fall up to 15% below its neighbour: after a load of 100, 85 passes and 84 is
  // reported. Pairs that differ in family or length are not compared.
  const easier = workouts.filter((workout, place) => {
    const below = workouts[place - 1]
    return (
      workout.familyId !== undefined &&
      below?.familyId === workout.familyId &&
      below.durationSeconds === workout.durationSeconds &&
      workout.load < below.load * 0.85
    )
  })
  expect(easier.map((workout) => workout.name)).toEqual([])
})

it('tells of each workout in whole sentences, and during the ride only what is to come', () => {
  expect(workouts.filter(({ description }) => /^\p{Ll}/u.test(description))).toEqual([])
  const cues = (key: string) =>
    workouts.filter(({ familyId }) => familyId === familyByKey(key)!.id).flatMap(({ texts }) => texts)
  // Both families announce the coming block in their texts, so their messages are checked as one
  // list.
  const next = [...cues('durability'), ...cues('endurance-tempo')].map(({ message }) => message)
  expect(next).toContain('Next: 2 × 10 min at 90% FTP')
  expect(next.filter((message) => message.includes('ride'))).toEqual([])
})

it('holds what the rest of the application looks for by name, id or mark', async () => {
  const named = (name: string) => workouts.find((workout) => workout.name === name)
  expect(named('Light Dusting')).toMatchObject({ durationSeconds: 1800, dominantZone: 2 })
  expect(named('Dusting the Shelves')).toMatchObject({
    id: 'wo_00VYA12XjeBbC8i3bbES',
    durationSeconds: 2700,
    dominantZone: 2,
  })
  // Comparing the whole list means that no third test may appear and that the ramp comes first in
  // the order of the query.
  expect(workouts.filter((workout) => workout.test).map((workout) => workout.test)).toEqual(['ramp', 'heart'])
  // another id here means that every id has changed, and a library already seeded would double
  expect(named('Garden Gate 60')?.id).toBe('wo_00V7NkcZEIkHo55HBnT0')
})

it('plans weeks that keep to their volume, load and recover, and ride only what is there', async () => {
  const store = createPlanStore({ db })
  const { plans } = await store.list()
  expect(plans).toHaveLength(29)
  for (const { id, name, volume, hoursPerWeek, weekCount } of plans) {
    // The second argument names the plan in the failure message, since one loop covers them all.
    expect(volumeOfHours(hoursPerWeek ?? 0), name).toBe(volume)
    const plan = await store.get(id)
    const weeks = plan?.weeks ?? []
    const items = weeks.flatMap((week) => week.items)
    expect(
      items.filter((item) => item.workout === undefined),
      name,
    ).toEqual([])
    if (weekCount === 1) continue
    const loads = weeks.map((week) => week.cyclingLoad)
    // Holds the load of the latest week that was not a recovery. Recovery weeks return before
    // setting it, so the week after one is measured against the week before it.
    let loaded = 0
    weeks.forEach(({ isRecovery, number }, index) => {
      const load = loads[index]!
      const where = `${name}, week ${number}`
      if (isRecovery) {
        // After a week of 400, a recovery week must land between 176 and 300.
        expect(load, where).toBeLessThan(0.75 * loads[index - 1]!)
        expect(load, where).toBeGreaterThan(0.44 * loads[index - 1]!)
        return
      }
      // a body follows steps of a tenth; the last two weeks before an event only rest
      if (loaded > 0) expect(load, where).toBeLessThanOrEqual(1.1 * loaded)
      // Outside the last two weeks the load may dip only slightly: after 400 it must stay above
      // 376.
      if (loaded > 0 && number < weekCount - 1) expect(load, where).toBeGreaterThan(0.94 * loaded)
      loaded = load
    })
    // With an odd number of weeks, slice cuts the fraction off in both calls: 9 weeks split into 4
    // and 5, with none left out or counted twice.
    expect(Math.max(...loads.slice(weekCount / 2)), name).toBeGreaterThanOrEqual(
      Math.max(...loads.slice(0, weekCount / 2)),
    )
  }
})

it('has an easier ride for each of the plans’ hard ones, however it is to be eased', async () => {
  const plans = createPlanStore({ db })
  const details = await Promise.all((await plans.list()).plans.map(({ id }) => plans.get(id)))
  const items = details.flatMap((plan) => plan!.weeks).flatMap((week) => week.items)
  const at = '2026-10-07T08:00:00.000Z'
  // Plans repeat workouts, so the map keeps one item for each workout id.
  const hard = [...new Map(items.map((item) => [item.workoutId, item])).values()]
    .map((item) =>
      plannedRideOf({ ...item, date: '2026-10-07', status: 'planned', createdAt: at, updatedAt: at }),
    )
    .filter(({ effort }) => effort === 'hard')
  const { easy, upToZone, zoneEasier } = easierRides('T2', {})
  // A ride gives up to three wishes; those that come back empty are dropped here.
  const wishes = hard.flatMap((ride) =>
    [easy(ride), zoneEasier(ride), upToZone(ride, 3)].flatMap((wish) => wish ?? []),
  )
  const changes = await plannedChanges(wishes, createWorkoutStore({ db }).list)
  expect(changes).toHaveLength(wishes.length)
  // An equal load already counts as harder, an equal effort does not. A change without a pick
  // finds no workout, and the destructuring then throws, which fails the test as well.
  const harder = changes.filter(({ wish: { row }, pick }) => {
    const { load, effort } = workouts.find(({ id }) => id === pick?.workoutId)!
    return load >= row.load! || Math.round(effort * 100) > row.effort!
  })
  expect(harder.map(({ wish, pick }) => `${wish.row.name} -> ${pick?.name}`)).toEqual([])
})
