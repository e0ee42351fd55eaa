import { beforeEach, expect, it, onTestFinished } from 'vitest'
import { instantOf } from '#core/base/days.ts'
import { observable } from '#core/base/observable-value.ts'
import { createApiClient } from '#core/contract/client/api-client.ts'
import { createFakeClock, type FakeClock } from '#core/testing/fake-clock.ts'
import { createRideStore } from '../rides/ride-store.ts'
import { openTestDatabase } from '../testing/test-database.ts'
import type { AccountSync } from './account-sync.ts'
import { createServerSync } from './server-sync.ts'

const minute = 60_000
let clock: FakeClock
let start: number
let sync: AccountSync
let isLapsed = false
/** What the server answers with; 0 for a line that is cut. */
let answer = 200
/** When each run began, in seconds from the start. */
const runs: number[] = []
const states: string[] = []

beforeEach(async () => {
  clock = createFakeClock()
  start = clock.now()
  answer = 200
  isLapsed = false
  runs.length = 0
  states.length = 0
  const db = await openTestDatabase()
  sync = await createServerSync({
    db,
    api: createApiClient({
      baseUrl: 'http://localhost',
      getAccessToken: async () => 'token',
      refresh: async () => undefined,
      async fetch(url) {
        const { pathname, searchParams } = new URL(String(url))
        if (pathname === '/catalog/pull') runs.push((clock.now() - start) / 1000)
        if (answer === 0) throw new TypeError('The line is cut.')
        const next = searchParams.get('since')
        return Response.json({ changes: [], next, more: false, remaining: 0 }, { status: answer })
      },
    }),
    userId: 'usr_1',
    version: '1',
    link: {
      prepare: async (ride) => ride,
      complete: async () => {},
      release: async () => {},
      releaseRow: async () => {},
    },
    riding: observable(false),
    sessionLapsed: () => isLapsed,
    onApplied: async () => {},
    onCatalog: () => {},
    now: () => instantOf(clock.now()),
    log: () => {},
    rides: createRideStore({ db }),
    scheduler: clock.scheduler,
  })
  sync.status.subscribe(({ state }) => states.push(state))
  onTestFinished(() => sync.stop())
})

it('syncs at the start, every five minutes and once after many changes', async () => {
  sync.start()
  await clock.advance(60_000)
  for (let change = 0; change < 10; change += 1) {
    sync.poke()
    await clock.advance(150)
  }
  await clock.advance(6 * minute)
  expect(runs).toEqual([0, 62, 362])
  expect(sync.status.get()).toEqual({ state: 'idle', lastSyncedAt: instantOf(start + 362_000) })
  await sync.stop()
  expect(clock.pending()).toBe(0)
  sync.poke()
  sync.wake()
  await clock.advance(10 * minute)
  expect(runs).toHaveLength(3)
})

it.each([
  ['offline', 0],
  ['error', 500],
])('waits longer after each failure in a row: %s', async (state, failure) => {
  answer = failure
  sync.start()
  await clock.advance(7 * minute)
  expect(runs).toEqual([0, 30, 90, 390])
  expect(sync.status.get()).toMatchObject({ state })
  // the computer woke up: the waiting begins anew
  sync.wake()
  await clock.advance(40_000)
  expect(runs.slice(4)).toEqual([420, 450])
  answer = 200
  await clock.advance(minute)
  expect(runs.slice(6)).toEqual([510])
  expect(sync.status.get()).toMatchObject({ state: 'idle' })
})

it('takes a failure for one, however many waited for the run', async () => {
  answer = 0
  for (let ask = 0; ask < 3; ask += 1) void sync.syncNow()
  await clock.advance(40_000)
  expect(runs).toEqual([0, 0, 30])
})

it('asks nothing while the session has lapsed', async () => {
  isLapsed = true
  sync.start()
  await clock.advance(minute)
  expect([runs, states]).toEqual([[], ['needsSignIn']])
  isLapsed = false
  answer = 401
  sync.wake()
  await clock.advance(minute)
  expect(states.at(-1)).toBe('signedOut')
})

it('ends a call for a sync only after a run of its own', async () => {
  const first = sync.syncNow()
  const second = sync.pullNow()
  await clock.advance(0)
  await first
  expect([await second, runs, sync.firstPull.get()]).toEqual([true, [0, 0], true])
  answer = 0
  const third = sync.pullNow()
  await clock.advance(0)
  expect(await third).toBe(false)
})
