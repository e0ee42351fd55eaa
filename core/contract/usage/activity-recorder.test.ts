/*
 * Drives the usage recorder on a fake clock with a server that can be switched off. Recorders made
 * by one setUp share the clock, the stored session and the stash, and so act as reloads or windows
 * of one application, while each keeps a queue of its own. The tests follow events from record
 * through batching, retries and stashing to what was sent.
 */
import { expect, it } from 'vitest'
import { createFakeClock } from '../../testing/fake-clock.ts'
import type { ActivityBatch, ClientInfo } from '../records/activity-records.ts'
import { type AppSession, createUsageRecorder, failedEventsOnly } from './activity-recorder.ts'

const client: ClientInfo = {
  app: 'web',
  appVersion: '1',
  shell: 'desktop',
  shellVersion: null,
  os: null,
  osVersion: null,
  browser: null,
  browserVersion: null,
  model: null,
  arch: null,
  screen: null,
  window: null,
  locale: null,
  timeZone: null,
}

/**
 * The kept batches stand for what an earlier page left. The recorder comes as a function so that a
 * test can start a second one on the same state.
 */
function setUp(kept: readonly unknown[] = []) {
  const clock = createFakeClock()
  const sent: ActivityBatch[] = []
  const attempts: number[] = []
  const stash = new Map<string, readonly ActivityBatch[]>()
  const state = { online: true, ready: true, session: undefined as AppSession | undefined }
  const recorder = () =>
    createUsageRecorder({
      clock,
      client: Promise.resolve(client),
      ready: () => state.ready,
      sessions: {
        load: () => state.session,
        save: (session) => {
          state.session = session
        },
      },
      unsent: { take: () => kept, keep: (id, batches) => stash.set(id, batches) },
      async send(batch) {
        // Noted before the offline check, so that failed tries count too.
        attempts.push(clock.now())
        if (!state.online) throw new Error('offline')
        sent.push(batch)
      },
    })
  return { clock, sent, attempts, stash, state, recorder }
}

it('events of one session go out in batches, each at its own time', async () => {
  const { clock, sent, recorder } = setUp()
  const usage = recorder()
  usage.record({ kind: 'view', name: '  Today \n screen ' })
  // As JSON, the data is 9000 letters and the 11 characters of {"text":""}, which gives the 9011
  // expected below.
  usage.record({ kind: 'action', name: 'x'.repeat(200), area: ' ', data: { text: 'y'.repeat(9000) } })
  // A name that is blank once clipped is dropped, so 2 + 148 = 150 events remain, in batches of
  // 100 and 50.
  usage.record({ kind: 'action', name: ' ' })
  for (let count = 0; count < 148; count += 1) usage.record({ kind: 'seen', name: 'card', view: 'Plan' })
  await clock.advance(5000)

  expect(sent.map(({ events }) => events.length)).toEqual([100, 50])
  const [first, second, third] = sent[0]?.events ?? []
  expect(first).toMatchObject({ name: 'Today screen', view: null, area: null, data: null })
  expect(second).toMatchObject({ view: 'Today screen', area: null, data: { tooBig: true, characters: 9011 } })
  expect([second?.name.length, second?.name.at(-1), third?.view]).toEqual([120, '…', 'Plan'])
  // The clock stands still between the two records; the recorder moves each event at least 1 ms
  // past the one before, which keeps their order.
  expect(Date.parse(second?.at ?? '') - Date.parse(first?.at ?? '')).toBe(1)
  expect(new Set(sent.flatMap(({ events }) => events.map(({ id }) => id))).size).toBe(150)
})

it('a long pause begins a new session, a reload goes on with the last one', async () => {
  const { clock, sent, recorder } = setUp()
  const usage = recorder()
  usage.record({ kind: 'view', name: 'Today' })
  const first = usage.session
  await clock.advance(10 * 60_000)
  const reloaded = recorder()
  expect([reloaded.continued, reloaded.session]).toEqual([true, first])
  // Starting the reloaded recorder did not renew the session's last event, so the pause is now 10
  // + 21 = 31 minutes, past the limit of 30.
  await clock.advance(21 * 60_000)
  reloaded.record({ kind: 'view', name: 'Plan' })
  expect(reloaded.session).not.toBe(first)
  // the older window joins the session that the other one began
  usage.record({ kind: 'action', name: 'tap' })
  expect(usage.session).toBe(reloaded.session)
  await clock.advance(5000)
  // The two last events share a session but go out in separate batches, since each recorder sends
  // its own queue.
  expect(sent.map(({ session }) => session)).toEqual([first, usage.session, usage.session])
})

it('a server out of reach is asked less and less often, and nothing is lost but the oldest', async () => {
  const { clock, sent, attempts, state, recorder } = setUp()
  const usage = recorder()
  state.online = false
  // One more than the queue holds, so 'tap 0' is pushed out.
  for (let count = 0; count < 2001; count += 1) usage.record({ kind: 'action', name: `tap ${count}` })
  await clock.advance(5000 + 15_000 + 30_000 + 60_000 + 120_000 + 240_000 + 300_000)
  // The wait doubles after each failure up to 300 seconds, where 480 would have followed 240. The
  // leading 0 is the first try, which has none before it.
  expect(attempts.map((at, index) => at - (attempts[index - 1] ?? at))).toEqual([
    0, 15_000, 30_000, 60_000, 120_000, 240_000, 300_000,
  ])
  state.online = true
  state.ready = false
  // While not ready, flush resolves without sending and leaves a timer for the next try, which
  // dispose has to cancel at the end.
  await usage.flush()
  expect(sent).toEqual([])
  state.ready = true
  await usage.flush()
  expect(sent.reduce((sum, { events }) => sum + events.length, 0)).toBe(2000)
  expect(sent[0]?.events[0]?.name).toBe('tap 1')
  usage.dispose()
  expect(clock.pending()).toBe(0)
})

it('what a page left behind is sent first, and given up after three tries', async () => {
  const earlier = setUp()
  earlier.state.online = false
  const old = earlier.recorder()
  old.record({ kind: 'action', name: 'left behind' })
  // Lets the client description arrive; without it, stash can't make batches of the queue.
  await earlier.clock.advance(0)
  old.stash()
  const kept = earlier.stash.get(old.session) ?? []
  expect(kept).toHaveLength(1)

  const { clock, sent, stash, state, recorder } = setUp([...kept, { no: 'batch' }])
  const usage = recorder()
  usage.record({ kind: 'action', name: 'new' })
  usage.stash()
  // Only the batch left behind is there: the description has not arrived yet, so the new event is
  // not in a batch.
  expect(stash.get(usage.session)).toHaveLength(1)
  state.online = false
  // Covers two failed tries, at 5 and 20 seconds. The third, 30 seconds later, is the last one
  // allowed and succeeds.
  await clock.advance(5000 + 15_000)
  state.online = true
  await clock.advance(30_000)
  expect(sent.map(({ events }) => events[0]?.name)).toEqual(['left behind', 'new'])
  // After the first stash each successful send renews the stored copy, so it ends empty and a
  // later page sends nothing twice.
  expect(stash.get(usage.session)).toEqual([])

  const hopeless = setUp(kept)
  hopeless.state.online = false
  hopeless.recorder()
  await hopeless.clock.advance(600_000)
  // The tries come at 5, 20 and 50 seconds; then the batch is dropped and, with nothing queued, no
  // further send is scheduled.
  expect(hopeless.attempts).toHaveLength(3)
})

it('without an account only failures are recorded', async () => {
  const { clock, sent, recorder } = setUp()
  const usage = failedEventsOnly(recorder())
  usage.setView('Today')
  usage.record({ kind: 'view', name: 'Plan' })
  usage.record({ kind: 'failed', name: 'crash' })
  await clock.advance(5000)
  // The view is null because the wrapper ignores setView and lets no view event reach the
  // recorder.
  expect(sent[0]?.events).toMatchObject([{ kind: 'failed', view: null }])
})
