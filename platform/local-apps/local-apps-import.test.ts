import { expect, it } from 'vitest'
import type {
  FoundLocalApps,
  LocalAppRide,
  TrainerRoadRead,
  ZwiftListing,
} from '#core/contract/records/local-app-records.ts'
import { settingsAccess } from '#core/contract/settings/setting.ts'
import { createLocalAppsImport, type LocalAppsOptions, type LocalAppsRead } from './local-apps-import.ts'

const nowMs = Date.parse('2026-10-07T10:00:00.000Z')
const ride = (day: number): LocalAppRide => ({
  source: 'zwift',
  startedAt: `2026-09-${String(day).padStart(2, '0')}T10:00:00.000Z`,
  durationSeconds: 3600,
  hasPower: true,
  best20Watts: 250,
  best8Watts: 260,
})
const nothing = { state: 'absent' } as const

function computer(
  apps: FoundLocalApps,
  found: { readonly trainerroad?: TrainerRoadRead; readonly zwift?: ZwiftListing } = {},
  options: Partial<LocalAppsOptions> = {},
) {
  const batches: string[][] = []
  const stored = new Map<string, unknown>()
  const localApps = createLocalAppsImport({
    host: {
      detect: async () => apps,
      readTrainerRoad: async () => found.trainerroad ?? nothing,
      listZwift: async () => found.zwift ?? nothing,
      readZwift: async (names) => {
        batches.push([...names])
        return names.map((_, index) => ride(index + 1))
      },
    },
    storage: settingsAccess({
      get: async (key) => stored.get(key),
      set: async (key, value) => void stored.set(key, value),
    }),
    now: () => nowMs,
    ...options,
  })
  return { localApps, batches, stored }
}

const member = { ftp: 240, ftpSetAt: '2026-09-10T10:00:00.000Z', hasCompletedRampTest: true }
const both = { trainerroad: true, zwift: true }
const files = (count: number) =>
  Array.from({ length: count }, (_, index) => `2026-09-${String(index + 1).padStart(2, '0')}-10-00-00.fit`)

it('TrainerRoad is read at once; Zwift waits for the rider when that gave nothing', async () => {
  const cases: [FoundLocalApps, TrainerRoadRead | undefined, Partial<LocalAppsRead>][] = [
    [{ trainerroad: false, zwift: false }, undefined, { state: 'none', why: 'neither' }],
    [{ trainerroad: false, zwift: true }, undefined, { state: 'zwift-waiting' }],
    [{ trainerroad: true, zwift: false }, nothing, { state: 'none', why: 'too_few' }],
    [{ trainerroad: true, zwift: false }, { state: 'not_recognised' }, { why: 'not_recognised' }],
    [both, nothing, { state: 'zwift-waiting' }],
    [both, { state: 'read', member, rides: [] }, { state: 'zwift-waiting' }],
    [
      both,
      { state: 'read', member, rides: [2, 3, 4, 5, 6, 7].map(ride) },
      { state: 'found', setFrom: 240, rides: 6 },
    ],
  ]
  for (const [apps, trainerroad, read] of cases) {
    const { localApps, stored } = computer(apps, trainerroad ? { trainerroad } : {})
    await localApps.start()
    expect(localApps.read.get()).toMatchObject(read)
    expect(stored.get('import.local')).toMatchObject({ found: apps })
  }
  const alone = computer(both, { trainerroad: nothing }, { zwiftWhenTrainerRoadGivesNothing: false })
  expect(await alone.localApps.readZwift()).toEqual({ state: 'none', why: 'too_few' })
  expect(alone.batches).toEqual([])
})

it('Zwift’s recent rides are read in batches, newest first, and what was read so far can be settled for', async () => {
  const names = [...files(25), 'InProgressActivity.FIT', '2026-03-21-10-00-00.fit', 'lap.fit', 'notes.txt']
  const { localApps, batches, stored } = computer(
    { trainerroad: false, zwift: true },
    { zwift: { state: 'listed', files: names } },
  )
  const soFar: number[] = []
  let settled: LocalAppsRead | undefined
  localApps.read.subscribe((read) => {
    if (read.state !== 'reading') return
    soFar.push(read.ridesSoFar)
    if (read.ridesSoFar === 10) settled = localApps.fixNow()
  })
  const [read, same] = await Promise.all([localApps.readZwift(), localApps.readZwift()])
  expect(same).toBe(read)
  expect(read).toMatchObject({ state: 'found', source: 'zwift', setFrom: 236 })
  expect(settled).toMatchObject({ state: 'found', rides: 10 })
  expect(soFar).toEqual([0, 10, 20, 26])
  expect(batches.map((batch) => [batch.length, batch[0]])).toEqual([
    [10, 'lap.fit'],
    [10, '2026-09-16-10-00-00.fit'],
    [6, '2026-09-06-10-00-00.fit'],
  ])
  expect(stored.get('import.local')).toMatchObject({
    zwift: { ridesRead: 26, withPower: 26 },
    fixed: settled,
  })
})

it('TrainerRoad’s FTP stands when Zwift’s rides say less', async () => {
  const trainerroad: TrainerRoadRead = { state: 'read', member, rides: [{ ...ride(9), rampTest: true }] }
  for (const zwift of [{ state: 'refused' }, { state: 'listed', files: files(2) }] as const) {
    const { localApps } = computer(both, { trainerroad, zwift })
    expect(await localApps.readZwift()).toMatchObject({
      source: 'trainerroad',
      setFrom: 240,
      rampTestThatDay: true,
    })
  }
  const refused = computer({ trainerroad: false, zwift: true }, { zwift: { state: 'refused' } })
  expect(await refused.localApps.readZwift()).toEqual({ state: 'none', why: 'refused' })
})
