import { expect, it } from 'vitest'
import { openTestDatabase } from '../testing/test-database.ts'
import { importRiderWorkout, importZwoWorkouts, rebrandText } from './workout-import.ts'
import { createWorkoutStore } from './workout-store.ts'

const id = 'wo_00VYA12XjeBbC8i3bbES'
const zwo = ({
  marks = '',
  name = 'Easy',
  author = 'Ann',
  description = '',
  blocks = '',
} = {}) => `<workout_file>
  ${marks}<name>${name}</name><author>${author}</author><description>${description}</description>
  <workout>${blocks || '<SteadyState Duration="600" Power="0.6"/>'}</workout>
</workout_file>`
const ramp = [50, 60, 70, 80, 90].map((pct) => `<SteadyState Duration="60" Power="0.${pct}"/>`).join('')

it('brings in what changed, and knows a file by its mark or its name', async () => {
  const db = await openTestDatabase()
  const workouts = createWorkoutStore({ db })
  const files = [
    {
      name: 'marked.zwo',
      text: zwo({ marks: `<!-- ormelo id="${id}" --><!--ormelo collection="legacy"-->` }),
    },
    { name: 'named.zwo', text: zwo({ marks: '<!-- ormelo id="wo_1" -->' }) },
    { name: 'ramp.zwo', text: zwo({ marks: '<!-- ormelo test="ramp" -->', blocks: ramp }) },
  ]
  expect(await importZwoWorkouts(db, files)).toMatchObject({ scanned: 3, added: 3, failed: 0 })
  expect(await workouts.get(id)).toMatchObject({ collection: 'legacy', sourceKey: id })
  const [before] = await db.query("SELECT id FROM workout WHERE source_key = 'file:named.zwo'")

  const changed = { name: 'named.zwo', text: zwo({ name: 'Easier' }) }
  expect(await importZwoWorkouts(db, [files[0]!, changed])).toMatchObject({ updated: 1, unchanged: 1 })
  expect(await workouts.get(String(before?.id))).toMatchObject({ name: 'Easier' })
})

it('names what is wrong with a file and goes on with the next', async () => {
  const db = await openTestDatabase()
  const family = 'fam_00VYA12XjeBbC8i3bbES'
  const cases = {
    '<a/>': 'Missing the <workout_file> root element',
    [zwo({ marks: '<!-- ormelo test="sprint" -->' })]: 'Unknown test "sprint"',
    [zwo({ marks: '<!-- ormelo test="ramp" -->' })]:
      'A ramp test needs at least 5 steps of one length that each climb by the same amount.',
    [zwo({ marks: `<!-- ormelo family="${family}" -->` })]: 'The family marker needs a family id and a rung',
    [zwo({ marks: '<!-- ormelo family="x" rung="1" -->' })]: '"x" is not a family id',
    [zwo({ marks: `<!-- ormelo family="${family}" rung="51" -->` })]: '"51" is not a rung',
    [zwo({ marks: '<!-- ormelo collection="new" -->' })]: 'Unknown collection "new"',
  }
  const files = Object.keys(cases).map((text, index) => ({ name: `${index}.zwo`, text }))
  const report = await importZwoWorkouts(db, [...files, { name: 'good.zwo', text: zwo() }])
  expect(report.failures.map(({ message }) => message)).toEqual(Object.values(cases))
  expect(report).toMatchObject({ scanned: 8, added: 1, failed: 7 })
})

it("brings in a rider's file once, under its author's name, unless the server would refuse it", async () => {
  const workouts = createWorkoutStore({ db: await openTestDatabase() })
  const file = {
    name: 'a.zwo',
    text: zwo({ author: 'TrainerRoad', description: 'From &lt;b&gt;TrainerRoad&lt;/b&gt;' }),
  }
  const first = await importRiderWorkout(workouts, file, 'usr_1')
  expect(first).toMatchObject({
    present: false,
    workout: { author: 'TrainerRoad', description: 'From Ormelo' },
  })
  expect(await importRiderWorkout(workouts, file, 'usr_1')).toMatchObject({ present: true })
  expect((await workouts.list({ imported: true })).items).toMatchObject([
    { id: first.workout.id, ownerId: 'usr_1' },
  ])
  const long = { name: 'b.zwo', text: zwo({ name: 'x'.repeat(1001) }) }
  await expect(importRiderWorkout(workouts, long, 'usr_1')).rejects.toThrow(
    'The workout can’t be kept: name: ',
  )
})

it('puts our name for the other in the case it is written in', () => {
  expect(rebrandText('TRAINERROAD, trainerroad, Trainerroad')).toBe('ORMELO, ormelo, Ormelo')
})
