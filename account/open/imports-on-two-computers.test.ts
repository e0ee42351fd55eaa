import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, it, onTestFinished } from 'vitest'
import { instantOf } from '#core/base/days.ts'
import { testRide } from '#core/testing/test-ride.ts'
import { fitFile, zipFile } from '../testing/ride-files.ts'
import { Refusal } from '../testing/route-server.ts'
import { type SyncServer, startSyncServer } from '../testing/sync-server.ts'
import { testFolder } from '../testing/test-database.ts'
import { type Computer, openComputer } from './testing/computer.ts'

const day = (number: number) => Date.UTC(2025, 0, number, 9)

/** A computer whose folder holds the same five rides as the rider's others, some seconds apart. */
async function computerWithFolder(server: SyncServer, lateSeconds: number): Promise<Computer> {
  const folder = join(testFolder(), 'Rides')
  mkdirSync(folder)
  for (const number of [1, 2, 3, 4, 5]) {
    const bytes = fitFile({ startedAt: day(number) + lateSeconds * 1000 })
    writeFileSync(join(folder, `${number}.fit`), bytes)
  }
  const rows = [4, 5, 6, 7].map((id) => `${id},Datum,Fahrt ${id},Radfahrt,activities/${id}.fit`)
  const archive = join(testFolder(), 'export.zip')
  const files = [4, 5, 6, 7].map((id) => [`activities/${id}.fit`, fitFile({ startedAt: day(id) })] as const)
  const list = ['Aktivitäts-ID,Datum,Name,Art,Dateiname', ...rows].join('\n')
  writeFileSync(archive, zipFile({ 'activities.csv': list, ...Object.fromEntries(files) }))
  return openComputer(server, 'rider@example.com', {
    imports: {
      folder: {
        homeDir: testFolder(),
        defaultFolder: folder,
        pickFolder: async () => undefined,
        pickArchive: async () => archive,
      },
    },
  })
}

const starts = async ({ rides }: Computer) =>
  (await rides.list()).items.map(({ id, startedAt }) => `${startedAt.slice(0, 10)} ${id}`)

it.each([
  ['the one with the archive', [0, 1]],
  ['the other one', [1, 0]],
])('keeps each ride once that two computers brought in, when %s comes online first', async (_, order) => {
  const server = await startSyncServer()
  onTestFinished(() => server.close())
  const computers = [await computerWithFolder(server, 0), await computerWithFolder(server, 40)]
  for (const computer of computers) {
    await computer.syncNow()
    computer.line.online = false
    await computer.handlers['folder:set']({ watching: true })
    await computer.handlers['folder:bringBacklog']()
    expect((await computer.rides.list()).total).toBe(5)
  }
  expect(await computers[0]!.handlers['folder:chooseArchive']()).toMatchObject({ added: 2, present: 2 })

  for (const round of [1, 2, 3]) {
    for (const index of order) {
      computers[index]!.line.online = true
      await computers[index]!.syncNow()
      if (round === 3) expect(await computers[index]!.pendingCount()).toBe(0)
    }
  }
  const [first, second] = await Promise.all(computers.map(starts))
  expect(first).toHaveLength(7)
  expect(second).toEqual(first)
})

it('brings nothing in on a new computer before it knows which rides there are', async () => {
  const server = await startSyncServer()
  onTestFinished(() => server.close())
  const old = await computerWithFolder(server, 0)
  await old.syncNow()
  await old.handlers['folder:set']({ watching: true })
  await old.handlers['folder:bringBacklog']()
  await old.syncNow()

  const fresh = await computerWithFolder(server, 40)
  fresh.line.online = false
  await fresh.handlers['folder:set']({ watching: true })
  const bringing = fresh.handlers['folder:bringBacklog']()
  await fresh.syncNow()
  expect((await fresh.rides.list()).total).toBe(0)
  fresh.line.online = true
  await fresh.syncNow()
  await bringing
  expect(await starts(fresh)).toEqual(await starts(old))
  expect(await fresh.pendingCount()).toBe(0)
})

it('sends hardly a ride twice when two computers send what one folder gave them at the same time', async () => {
  const server = await startSyncServer()
  onTestFinished(() => server.close())
  const computers = [
    await openComputer(server, 'rider@example.com'),
    await openComputer(server, 'rider@example.com'),
  ]
  const rides = 30
  for (const [index, computer] of computers.entries()) {
    await computer.syncNow()
    for (let number = 1; number <= rides; number += 1) {
      const startedAt = instantOf(day(number) + index * 1000)
      await computer.rides.saveNew(testRide({ id: `ride_${number}_${index}`, startedAt, source: 'file' }))
    }
  }
  // neither sees in time what the other one is sending
  server.before = () => wait(10)
  await Promise.all(computers.map(({ syncNow }) => syncNow()))
  expect(server.rows(computers[0]!.user.id, 'ride').length).toBeLessThan(rides + 6)
  expect(await Promise.all(computers.map(({ pendingCount }) => pendingCount()))).toEqual([0, 0])
})

it('leaves a ride that is deleted on one computer to its copy, which no other one takes away', async () => {
  const server = await startSyncServer()
  onTestFinished(() => server.close())
  const computers = [
    await openComputer(server, 'rider@example.com'),
    await openComputer(server, 'rider@example.com'),
  ] as const
  const [first, second] = computers
  for (const id of ['ride_a', 'ride_b']) server.bringIn(first.user.id, testRide({ id, source: 'file' }))
  await first.syncNow()
  await first.handlers['rides:delete']('ride_a')
  await second.syncNow()
  for (const { syncNow } of [...computers, ...computers]) await syncNow()
  for (const computer of computers) {
    expect((await computer.rides.list()).items.map(({ id }) => id)).toEqual(['ride_b'])
  }
})

it.each([
  ['as it is saved', 0],
  ['as it comes from another computer', 1],
])('puts a ride of its own in the place of a file that a watch wrote of it, %s', async (_, rider) => {
  const server = await startSyncServer()
  onTestFinished(() => server.close())
  const computers = [await computerWithFolder(server, 40), await openComputer(server, 'rider@example.com')]
  const [watching, riding] = [computers[0]!, computers[rider]!]
  for (const { syncNow } of computers) await syncNow()
  await bringFolderIn(watching)
  const brought = (await watching.rides.list()).items.at(-1)!
  const response = { answeredAt: instantOf(Date.now()), rpe: 4 } as const
  await watching.handlers['rides:setResponse'](brought.id, response)
  await watching.syncNow()

  await riding.handlers['rides:save'](testRide({ startedAt: instantOf(day(1)) }))
  // given up after some seconds, and then ridden outside
  const metrics = { ...testRide({}).metrics, durationSeconds: 20 }
  await riding.handlers['rides:save'](testRide({ id: 'ride_short', startedAt: instantOf(day(2)), metrics }))
  for (const { syncNow } of [riding, ...computers, ...computers]) await syncNow()
  for (const { rides } of computers) {
    const { items } = await rides.list()
    expect(items).toHaveLength(6)
    expect(items.at(-1)).toMatchObject({ id: 'ride_1', response })
  }
  expect(server.rows(riding.user.id, 'ride')).toHaveLength(6)
})

async function bringFolderIn(computer: Computer): Promise<void> {
  await computer.handlers['folder:set']({ watching: true })
  await computer.handlers['folder:bringBacklog']()
}

/** What the rider sees of each ride, the oldest first. */
const ridesOn = async ({ rides }: Computer) =>
  (await rides.list()).items
    .toReversed()
    .map(({ id, workoutName, response, metrics }) => ({ id, workoutName, response, load: metrics.load }))

it('makes one ride of a file that two computers send in the same moment, with all that was done to it', async () => {
  const server = await startSyncServer()
  onTestFinished(() => server.close())
  const computers = [await computerWithFolder(server, 0), await computerWithFolder(server, 0)] as const
  const [first, second] = computers
  for (const computer of computers) {
    await computer.syncNow()
    computer.line.online = false
    await bringFolderIn(computer)
  }
  const ids = (await ridesOn(first)).map(({ id }) => id)
  expect((await ridesOn(second)).map(({ id }) => id)).toEqual(ids)

  const [answered, renamed, both, questions, deleted] = ids as [string, string, string, string, string]
  const answeredAt = () => instantOf(Date.now())
  await second.handlers['rides:setResponse'](answered, { answeredAt: answeredAt(), rpe: 4 })
  await first.handlers['rides:rename'](renamed, 'With Tom')
  await first.handlers['rides:rename'](both, 'Hills')
  await second.handlers['rides:setResponse'](both, { answeredAt: answeredAt(), rpe: 2 })
  await second.handlers['rides:setResponse'](questions, { answeredAt: answeredAt(), rpe: 5 })
  await first.handlers['rides:setResponse'](questions, { answeredAt: answeredAt(), legs: 'heavy' })
  await first.handlers['rides:delete'](deleted)

  // neither sees in time what the other one is sending
  server.before = () => wait(10)
  for (const { line } of computers) line.online = true
  await Promise.all(computers.map(({ syncNow }) => syncNow()))
  expect(server.rows(first.user.id, 'ride').length).toBeLessThanOrEqual(5)
  for (const { syncNow } of [...computers, ...computers]) await syncNow()

  const seen = await ridesOn(first)
  expect(await ridesOn(second)).toEqual(seen)
  expect(seen).toMatchObject([
    { id: answered, response: { rpe: 4 } },
    { id: renamed, workoutName: 'With Tom' },
    { id: both, workoutName: 'Hills', response: { rpe: 2 } },
    { id: questions, response: { rpe: 5, legs: 'heavy' } },
  ])
  expect(server.rows(first.user.id, 'ride')).toHaveLength(4)
  for (const { id } of seen) expect(server.hasSamples(id)).toBe(true)
  expect(await Promise.all(computers.map(({ pendingCount }) => pendingCount()))).toEqual([0, 0])
  for (const { log } of computers) expect(log.filter((line) => line.startsWith('sync'))).toEqual([])
})

it('knows a ride of the folder again in an archive that another computer reads', async () => {
  const server = await startSyncServer()
  onTestFinished(() => server.close())
  const computers = [await computerWithFolder(server, 0), await computerWithFolder(server, 0)] as const
  const [first, second] = computers
  for (const { syncNow } of computers) await syncNow()
  await bringFolderIn(first)
  await second.handlers['folder:chooseArchive']()
  server.before = () => wait(10)
  await Promise.all(computers.map(({ syncNow }) => syncNow()))
  for (const { syncNow } of [...computers, ...computers]) await syncNow()
  const seen = await ridesOn(first)
  expect(await ridesOn(second)).toEqual(seen)
  const names = [undefined, undefined, undefined, 'Fahrt 4', 'Fahrt 5', 'Fahrt 6', 'Fahrt 7']
  expect(seen.map(({ workoutName }) => workoutName)).toEqual(names)
})

it('leaves a ride deleted whose file comes to another computer later, unless the rider wants it there', async () => {
  const server = await startSyncServer()
  onTestFinished(() => server.close())
  const computers = [await computerWithFolder(server, 0), await computerWithFolder(server, 0)] as const
  const [first, second] = computers
  for (const { syncNow } of computers) await syncNow()
  await bringFolderIn(first)
  await first.syncNow()
  for (const { id } of await ridesOn(first)) await first.handlers['rides:delete'](id)
  await first.syncNow()

  second.line.online = false
  await bringFolderIn(second)
  const [felt] = await ridesOn(second)
  const response = { answeredAt: instantOf(Date.now()), rpe: 3 } as const
  await second.handlers['rides:setResponse'](felt!.id, response)
  second.line.online = true
  await second.syncNow()
  expect(await ridesOn(second)).toEqual([{ ...felt, response }])
  expect(server.hasSamples(felt!.id)).toBe(true)

  expect(await second.handlers['folder:chooseArchive']()).toMatchObject({ added: 4 })
  for (const { syncNow } of [second, first, second]) await syncNow()
  const seen = await ridesOn(second)
  expect(seen).toHaveLength(5)
  expect(await ridesOn(first)).toEqual(seen)
})

it('sends no ride twice that a device account brought along, nor one that a pull cut short has met', async () => {
  const server = await startSyncServer()
  onTestFinished(() => server.close())
  const first = await openComputer(server, 'rider@example.com')
  const second = await openComputer(server, 'rider@example.com')
  const brought = (id: string, number: number) =>
    testRide({ id, startedAt: instantOf(day(number)), source: 'file' })
  await first.rides.save(brought('ride_1', 1))
  await first.syncNow()
  await second.syncNow()

  await second.rides.save(brought('ride_1_copied', 1))
  await second.rides.save(brought('ride_2_here', 2))
  for (let number = 2; number < 40; number += 1) await first.rides.save(brought(`ride_${number}`, number))
  await first.syncNow()
  // during a ride all comes in small pages
  second.setRiding(true)
  let pulls = 0
  server.before = ({ name }) => {
    if (name !== 'sync.pull') return
    pulls += 1
    if (pulls === 2) throw new Refusal(500, 'failed', 'The server stumbled.')
  }
  await second.syncNow()
  second.setRiding(false)
  await second.syncNow()
  expect(server.rows(first.user.id, 'ride')).toHaveLength(39)
  expect((await second.rides.list()).total).toBe(39)
})
