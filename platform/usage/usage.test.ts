import { expect, it, vi } from 'vitest'
import type { ActivityBatch } from '#core/contract/records/activity-records.ts'
import type { SessionState } from '#core/contract/records/session-state.ts'
import { createFailureReporter } from '#core/contract/usage/failure-reporter.ts'
import { createFakeClock } from '#core/testing/fake-clock.ts'
import {
  browserWindow,
  createTestPage,
  appInfo as info,
  memoryStore,
  signedInSession,
} from '../testing/test-page.ts'
import { createCrashReporter } from './crash-reporter.ts'
import { createPageActivity } from './page-activity.ts'
import { createActivitySessionStore, createUnsentActivityQueue } from './unsent-activity.ts'

it('what was left unsent is taken once, whoever left it, and nonsense is thrown away', () => {
  const store = memoryStore({
    'ormelo:activity:usr_1:aps_2': '[2]',
    'ormelo:activity:usr_1:aps_1': '[1]',
    'ormelo:activity:ins_1:aps_0': '[0]',
    'ormelo:activity:usr_1:aps_3': '{',
    'ormelo:activity:usr_2:aps_9': '[9]',
  })
  const queue = createUnsentActivityQueue(store, 'usr_1', 'ins_1')
  expect([queue.take(), queue.take()]).toEqual([[0, 1, 2], []])
  expect([...store.entries.keys()]).toEqual(['ormelo:activity:usr_2:aps_9'])
  expect(createUnsentActivityQueue(undefined, 'usr_1').take()).toEqual([])

  const broken = memoryStore({ 'ormelo:activity-session:usr_1': '{"id":"aps_1","startedAt":"now"}' })
  expect(createActivitySessionStore(broken, 'usr_1').load()).toBeUndefined()
})

it('a page that is left keeps its events, and the next one sends them', async () => {
  const store = memoryStore()
  const sent: ActivityBatch[] = []
  const { bridge, answers } = createTestPage()
  const clock = createFakeClock()
  let session: SessionState = { ...signedInSession, lapsed: 'expired' } as SessionState
  const open = () => {
    const page = browserWindow(store)
    return { page, activity: createPageActivity(() => session, { bridge, info, page, clock }) }
  }
  answers['activity:record'] = (batch) => void sent.push(batch)

  const first = open()
  await clock.advance(0)
  first.activity.record({ kind: 'view', name: 'today' })
  first.page.document.visibilityState = 'hidden'
  first.page.document.dispatchEvent(new Event('visibilitychange'))
  first.activity.dispose()
  await clock.advance(60_000)
  expect([sent.length, store.entries.size]).toEqual([0, 2])

  session = signedInSession
  const second = open()
  await clock.advance(60_000)
  expect(second.activity.continued).toBe(true)
  expect(sent.flatMap(({ events }) => events.map(({ name }) => name))).toEqual(['today'])
  second.activity.dispose()
})

it('of a rider who is signed out only failures are told', async () => {
  const sent: ActivityBatch[] = []
  const { bridge, answers } = createTestPage()
  answers['activity:record'] = (batch) => void sent.push(batch)
  const clock = createFakeClock()
  const page = browserWindow(memoryStore())
  const activity = createPageActivity(() => ({ state: 'signedOut' }), { bridge, info, page, clock })
  activity.record({ kind: 'view', name: 'sign-in' })
  activity.record({ kind: 'failed', name: 'crash' })
  await clock.advance(10_000)
  expect(sent.flatMap(({ events }) => events.map(({ name }) => name))).toEqual(['crash'])
  activity.dispose()
})

it('every uncaught error is told once', () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const reporter = createFailureReporter('page')
  const crashes = createCrashReporter(reporter)
  const page = browserWindow(memoryStore())
  const remove = crashes.install(page)
  crashes.install(page)()

  const drawn = new Error('cannot draw')
  crashes.rootErrorHandlers.onUncaughtError(drawn, { componentStack: ' at Today ' })
  const told = (type: string, fields: object) => page.dispatchEvent(Object.assign(new Event(type), fields))
  told('error', { error: drawn, message: 'cannot draw, again' })
  told('error', { error: undefined, message: 'Script error.' })
  told('unhandledrejection', { reason: undefined })
  remove()
  told('error', { message: 'too late' })

  const entries: unknown[] = []
  crashes.attach({ record: ({ name, data }) => entries.push([name, data?.message]), flush: async () => {} })
  expect(entries).toEqual([
    ['crash', 'cannot draw'],
    ['crash', 'Script error.'],
    ['unhandled-rejection', 'A promise failed with no reason'],
  ])
  logged.mockRestore()
})
