import { mkdirSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { expect, it } from 'vitest'
import { fitFile } from '../testing/ride-files.ts'
import { testFolder } from '../testing/test-database.ts'
import { createLocalApps } from './local-apps.ts'
import { readTrainerRoadMember } from './trainer-road-member.ts'
import { readWorkoutRecord } from './workout-record.ts'

const start = Date.UTC(2026, 4, 1, 8)
const now = Date.UTC(2026, 5, 1)

const recordOf = (
  seconds: number,
  watts: (second: number) => number | string = () => 200,
  startedAt = start,
) =>
  Array.from({ length: seconds }, (_, second) => {
    const at = new Date(startedAt + second * 1000).toISOString()
    return ['2', second, 90, 30, watts(second), 140, 0, 0, at].join('\t')
  }).join('\r\n')

/** A home folder with both applications in it. */
function computer() {
  const home = testFolder()
  const data = join(home, 'Library/Application Support/TrainerRoad/electron-Production')
  const records = join(data, 'WorkoutRecords')
  const activities = join(home, 'Documents/Zwift/Activities')
  for (const folder of [records, activities, join(home, 'Library/Application Support/Zwift')]) {
    mkdirSync(folder, { recursive: true })
  }
  const keepMember = (...members: number[]) => {
    const database = new Database(join(data, 'container.sqlite'))
    database.exec('DROP TABLE IF EXISTS Member; CREATE TABLE Member (ftp, ftpUpdated, hasCompletedRampTest)')
    for (const ftp of members) {
      database.prepare('INSERT INTO Member VALUES (?, ?, 1)').run(ftp, 638_400_000_000_000_000n)
    }
    database.close()
  }
  const apps = createLocalApps({ home, applications: join(home, 'Applications') }, () => now)
  return { apps, keepMember, records, activities }
}

it('reads the numbers and the recent rides of TrainerRoad', async () => {
  const { apps, keepMember, records } = computer()
  expect(await apps.readTrainerRoad()).toEqual({ state: 'not_recognised' })
  keepMember(250)
  writeFileSync(join(records, 'a.txt'), recordOf(1300))
  writeFileSync(join(records, 'old.txt'), recordOf(100))
  utimesSync(join(records, 'old.txt'), 0, 0)
  utimesSync(join(records, 'a.txt'), now / 1000, now / 1000)
  expect(await apps.readTrainerRoad()).toEqual({
    state: 'read',
    member: { ftp: 250, ftpSetAt: '2024-01-04T21:20:00.000Z', hasCompletedRampTest: true },
    rides: [
      {
        source: 'trainerroad',
        startedAt: new Date(start).toISOString(),
        durationSeconds: 1300,
        hasPower: true,
        best20Watts: 200,
        best8Watts: 200,
        bestMinuteWatts: 200,
      },
    ],
  })
  keepMember(250, 260)
  expect(await apps.readTrainerRoad()).toEqual({ state: 'not_recognised' })
})

it('offers Zwift’s rides where TrainerRoad says nothing, and reads no other file', async () => {
  const { apps, keepMember, records, activities } = computer()
  writeFileSync(join(activities, 'ride.fit'), fitFile({ startedAt: start, seconds: 90 }))
  writeFileSync(join(activities, 'notes.txt'), '')
  expect(await apps.readZwift(['ride.fit'])).toEqual([])
  expect(await apps.listZwift()).toMatchObject({ state: 'listed', files: ['notes.txt', 'ride.fit'] })
  writeFileSync(join(activities, 'later.fit'), fitFile({ startedAt: start }))
  const rides = await apps.readZwift(['ride.fit', 'later.fit', 'notes.txt', '../Activities/ride.fit'])
  expect(rides).toMatchObject([{ source: 'zwift', durationSeconds: 90, hasPower: true }])

  keepMember(250)
  for (const index of [1, 2, 3, 4, 5, 6]) {
    const path = join(records, `${index}.txt`)
    writeFileSync(path, recordOf(1300, undefined, start + index * 86_400_000))
    utimesSync(path, now / 1000, now / 1000)
  }
  expect(await apps.listZwift()).toEqual({ state: 'absent' })
})

it('tells ramp tests and unknown forms among TrainerRoad’s records', () => {
  const minutes = (count: number, target: (index: number) => number) =>
    Array.from({ length: count }, (_, index) => [
      `0\t${index * 60}\t${target(index)}`,
      `1\t${index * 60}\t${(index + 1) * 60}\tStep ${index + 1}`,
    ]).flat()
  const withSteps = (steps: string[]) => readWorkoutRecord([...steps, recordOf(300)].join('\n'))
  expect(withSteps(minutes(5, (index) => 100 + index))).toMatchObject({ rampTest: true })
  expect(withSteps(minutes(4, (index) => 100 + index))).not.toHaveProperty('rampTest')
  expect(withSteps(minutes(5, () => 100))).not.toHaveProperty('rampTest')

  const bad = (count: number) =>
    readWorkoutRecord(recordOf(1000, (second) => (second < count ? 'much' : 200)))
  expect(bad(10)).toMatchObject({ durationSeconds: 990 })
  expect(bad(11)).toBe('not_recognised')
  expect(readWorkoutRecord('1\t0\t60\tWarm-up')).toBe('empty')

  const member = { ftp: 0n, ftpUpdated: null, hasCompletedRampTest: null }
  expect(readTrainerRoadMember(member)).toEqual({ hasCompletedRampTest: false })
  const in1999 = { ...member, ftp: 200n, ftpUpdated: 630_500_000_000_000_000n }
  expect(readTrainerRoadMember(in1999)).toBeUndefined()
})
