import { clipText } from '../../base/clip-text.ts'
import { type Instant, instantOf } from '../../base/days.ts'
import { type EntityId, newId } from '../../base/ids.ts'
import { type Cancel, type Clock, systemClock } from '../../base/scheduler.ts'
import {
  ActivityBatch,
  type ClientInfo,
  type UsageEvent,
  type UsageEventKind,
} from '../records/activity-records.ts'
import { readAs } from '../records/fields.ts'
import { clampEventData } from './event-data.ts'

export interface UsageEntry {
  readonly kind: UsageEventKind
  readonly name: string
  /** The current view unless given. */
  readonly view?: string
  readonly area?: string
  readonly data?: Readonly<Record<string, unknown>>
}

export interface UsageRecorder {
  readonly session: EntityId
  /** The recorder went on with a session that was stored. */
  readonly continued: boolean
  setView(view: string): void
  record(entry: UsageEntry): void
  /** Sends now; resolves when that send has ended, whatever came of it. */
  flush(): Promise<void>
  /** Hands all that is unsent to the store, and renews it there after every later send. */
  stash(): void
  dispose(): void
}

/** A stretch of use without a long pause. */
export interface AppSession {
  readonly id: EntityId
  readonly startedAt: Instant
  /** When its last event came. */
  readonly lastMs: number
}

export interface UsageRecorderOptions {
  send(batch: ActivityBatch): Promise<unknown>
  readonly client: Promise<ClientInfo>
  /** False holds the events back for now. */
  ready?(): boolean
  readonly clock?: Clock
  readonly sessions?: { load(): AppSession | undefined; save(session: AppSession): void }
  readonly unsent?: {
    take(): readonly unknown[]
    keep(sessionId: EntityId, batches: readonly ActivityBatch[]): void
  }
  readonly delayMs?: number
  readonly batchSize?: number
  readonly maxQueue?: number
  readonly idleMs?: number
}

const firstBackOffMs = 15_000
const longestBackOffMs = 300_000
const maxTries = 3
const maxClockLeadMs = 60_000

interface QueuedEvent {
  readonly session: AppSession
  readonly event: UsageEvent
}

/** Collects what the rider does and what fails, and sends it in the background. */
export function createUsageRecorder(options: UsageRecorderOptions): UsageRecorder {
  const { send, sessions, unsent, clock = systemClock } = options
  const { delayMs = 5000, batchSize = 100, maxQueue = 2000, idleMs = 1_800_000 } = options

  const stored = storedSession(clock.now())
  let session = stored ?? newSession(clock.now())
  sessions?.save(session)
  const left = unsent?.take() ?? []
  let restored: { readonly batch: ActivityBatch; tries: number }[] | undefined

  let queue: readonly QueuedEvent[] = []
  let client: ClientInfo | undefined
  let view: string | undefined
  let lastEventMs = Number.NEGATIVE_INFINITY
  let backOffMs = firstBackOffMs
  let cancelSend: Cancel | undefined
  let sending: Promise<void> | undefined
  let stashed = false
  let disposed = false

  // a description that cannot be had leaves the events waiting: nobody else needs to hear of it
  const described = options.client.then(
    (description) => {
      client = description
      if (stashed) stash()
    },
    () => undefined,
  )
  if (left.length > 0) scheduleSend(delayMs)

  function storedSession(now: number): AppSession | undefined {
    const last = sessions?.load()
    return last && now - last.lastMs < idleMs && last.lastMs - now <= maxClockLeadMs ? last : undefined
  }

  function sessionAt(now: number): AppSession {
    if (now - session.lastMs >= idleMs) return storedSession(now) ?? newSession(now)
    // another window may have moved on to a new session
    const last = sessions?.load()
    return last && last.id !== session.id && last.lastMs > session.lastMs ? last : session
  }

  function scheduleSend(waitMs: number): void {
    if (disposed || cancelSend) return
    cancelSend = clock.scheduler.after(waitMs, () => {
      cancelSend = undefined
      void flush()
    })
  }

  function backOff(): void {
    cancelSend?.()
    cancelSend = undefined
    scheduleSend(backOffMs)
    backOffMs = Math.min(2 * backOffMs, longestBackOffMs)
  }

  function flush(): Promise<void> {
    sending ??= sendAll().finally(() => {
      sending = undefined
    })
    return sending
  }

  async function sendAll(): Promise<void> {
    if (options.ready?.() === false) return backOff()
    if (!(await sendRestored())) return backOff()
    if (queue.length === 0) return
    await described
    while (client) {
      const batch = batchesOf(queue, client)[0]
      if (!batch) return
      if (!(await isSent(batch))) return backOff()
      backOffMs = firstBackOffMs
      const sent = new Set(batch.events.map(({ id }) => id))
      queue = queue.filter(({ event }) => !sent.has(event.id))
      if (stashed) stash()
    }
  }

  /** What an earlier page left, checked when it is first needed: while this one starts, the rider waits. */
  function restoredBatches() {
    restored ??= left.flatMap((kept) => {
      const batch = readAs(ActivityBatch, kept)
      return batch ? [{ batch, tries: 0 }] : []
    })
    return restored
  }

  /** False when a batch has to wait for another try. */
  async function sendRestored(): Promise<boolean> {
    const batches = restoredBatches()
    for (let next = batches[0]; next; next = batches[0]) {
      const sent = await isSent(next.batch)
      next.tries += 1
      if (!sent && next.tries < maxTries) return false
      batches.shift()
      if (stashed) stash()
    }
    return true
  }

  async function isSent(batch: ActivityBatch): Promise<boolean> {
    try {
      await send(batch)
      return true
    } catch {
      return false
    }
  }

  function batchesOf(events: readonly QueuedEvent[], by: ClientInfo): ActivityBatch[] {
    const batches: { of: AppSession; events: UsageEvent[] }[] = []
    for (const { session: of, event } of events) {
      const last = batches.at(-1)
      if (last && last.of.id === of.id && last.events.length < batchSize) last.events.push(event)
      else batches.push({ of, events: [event] })
    }
    return batches.map((batch) => ({
      session: batch.of.id,
      startedAt: batch.of.startedAt,
      client: by,
      events: batch.events,
    }))
  }

  function stash(): void {
    stashed = true
    const queued = client ? batchesOf(queue, client) : []
    unsent?.keep(session.id, [...restoredBatches().map(({ batch }) => batch), ...queued])
  }

  return {
    get session() {
      return session.id
    },
    continued: stored !== undefined,
    setView(next) {
      view = clipText(next, 120)
    },
    record(entry) {
      const name = clipText(entry.name, 120)
      if (disposed || !name) return
      const now = Math.max(clock.now(), lastEventMs + 1)
      lastEventMs = now
      session = { ...sessionAt(now), lastMs: now }
      sessions?.save(session)
      const event: UsageEvent = {
        id: newId('appEvent', now),
        at: instantOf(now),
        kind: entry.kind,
        name,
        view: entry.kind === 'view' ? null : clipText(entry.view ?? view ?? '', 120) || null,
        area: clipText(entry.area ?? '', 80) || null,
        data: clampEventData(entry.data),
      }
      if (entry.kind === 'view') view = name
      queue = [...queue, { session, event }].slice(-maxQueue)
      scheduleSend(delayMs)
    },
    flush,
    stash,
    dispose() {
      disposed = true
      cancelSend?.()
      cancelSend = undefined
    },
  }
}

/** Lets only failures through: all that is told of a rider who is not signed in. */
export function failedEventsOnly(recorder: UsageRecorder): UsageRecorder {
  return {
    get session() {
      return recorder.session
    },
    continued: recorder.continued,
    setView() {},
    record(entry) {
      if (entry.kind === 'failed') recorder.record(entry)
    },
    flush: recorder.flush,
    stash: recorder.stash,
    dispose: recorder.dispose,
  }
}

function newSession(now: number): AppSession {
  return { id: newId('appSession', now), startedAt: instantOf(now), lastMs: now }
}
