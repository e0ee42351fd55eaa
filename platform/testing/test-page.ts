import { createEmitter } from '#core/base/emitter.ts'
import type { ReadableValue } from '#core/base/observable-value.ts'
import { noStandingAnswers } from '#core/contract/account-calls.ts'
import {
  type AppInfo,
  type CallAnswer,
  type CallArguments,
  type EventPayloads,
  eventChannels,
  type InvokeChannel,
  type PageBridge,
} from '#core/contract/bridge.ts'
import type { RuleEvent, WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { Anchor, Goal } from '#core/contract/records/goal-records.ts'
import type { SessionState } from '#core/contract/records/session-state.ts'
import type { LocalStore } from '../usage/unsent-activity.ts'

export type Answers = {
  [C in InvokeChannel]?: (...args: CallArguments<C>) => CallAnswer<C> | Promise<CallAnswer<C>>
}
type EventName = keyof typeof eventChannels

/** A page's bridge to an account that is kept in memory, as far as the page's stores read and write it. */
export function createTestPage(answers: Answers = {}) {
  const account = {
    settings: new Map<string, unknown>(),
    anchors: new Map<string, Anchor>(),
    goals: new Map<string, Goal>(),
    slots: new Map<string, WeekSlot>(),
    events: new Map<string, RuleEvent>(),
    /** The settings that were written, in order. */
    written: [] as string[],
  }
  const calls: string[] = []
  const stored: Answers = {
    'storage:get': (key) => account.settings.get(key),
    'storage:set': (key, value) => {
      account.settings.set(key, value)
      account.written.push(key)
    },
    'anchors:list': () => [...account.anchors.values()],
    'anchors:put': (anchor) => void account.anchors.set(anchor.id, anchor),
    'goals:list': () => [...account.goals.values()],
    'goals:put': (goal) => void account.goals.set(goal.id, goal),
    'goals:schedule': () => undefined,
    'week:list': () => [...account.slots.values()],
    'week:put': (slot) => void account.slots.set(slot.id, slot),
    'week:remove': (id) => void account.slots.delete(id),
    'week:events': (since) => [...account.events.values()].filter(({ at }) => at >= since),
    'week:logEvent': (event) => void account.events.set(event.id, event),
    'week:nights': () => ({ nights: [], total: 0 }),
    'week:estimate': () => undefined,
    'rides:history': () => [],
    'baseline:evidence': () => ({ rides: [], peaks: [], nights: [] }),
    'plans:list': () => ({ categories: [], plans: [] }),
    'plans:library': () => ({ state: 'idle' }),
    'workouts:library': () => ({ state: 'idle' }),
    'schedule:active': () => undefined,
    'schedule:standing': () => noStandingAnswers,
    'schedule:changes': () => [],
    'schedule:history': () => [],
    'sync:status': () => ({ state: 'idle' }),
    'rides:loadCheckpoint': () => undefined,
  }

  const events = new Map(
    Object.keys(eventChannels).map((name) => [
      name,
      createEmitter<unknown>((error) => {
        throw error
      }),
    ]),
  )
  const subscriptions = Object.fromEntries([...events].map(([name, { on }]) => [name, on])) as Pick<
    PageBridge,
    EventName
  >
  const bridge: PageBridge = {
    ...subscriptions,
    async invoke<C extends InvokeChannel>(channel: C, ...args: CallArguments<C>): Promise<CallAnswer<C>> {
      calls.push(channel)
      const answer: Answers[C] = answers[channel] ?? stored[channel]
      if (!answer) throw new Error(`Nobody answers ${channel}`)
      return answer(...args)
    },
    sendDeviceCommand() {},
  }

  return {
    bridge,
    account,
    /** The channels that were called, in order. */
    calls,
    answers,
    tell<Name extends EventName>(event: Name, payload: EventPayloads[(typeof eventChannels)[Name]]): void {
      events.get(event)?.emit(payload)
    },
  }
}

export const appInfo: AppInfo = {
  name: 'Ormelo',
  version: '1.0.0',
  build: '1',
  platform: 'macos',
  isPackaged: true,
  server: '',
  hasServer: true,
  installId: 'ins_1',
  runtime: { shell: 'desktop', shellVersion: '1', os: 'macOS', osVersion: '15', arch: 'arm64' },
}

export const signedInSession: SessionState = {
  state: 'signedIn',
  user: { id: 'usr_1', email: 'rider@example.org', createdAt: '2026-01-01T00:00:00.000Z' },
}

export const deviceSession: SessionState = {
  state: 'device',
  device: { id: 'dac_1', installId: 'ins_1', createdAt: '2026-01-01T00:00:00.000Z' },
}

export function memoryStore(
  entries: Record<string, string> = {},
): LocalStore & { readonly entries: Map<string, string> } {
  const stored = new Map(Object.entries(entries))
  return {
    entries: stored,
    get length() {
      return stored.size
    },
    key: (index) => [...stored.keys()][index] ?? null,
    getItem: (key) => stored.get(key) ?? null,
    setItem: (key, value) => void stored.set(key, value),
    removeItem: (key) => void stored.delete(key),
  }
}

/** As much of a browser's window as the recorder and the crash reporter touch. */
export function browserWindow(localStorage: LocalStore) {
  const document = Object.assign(new EventTarget(), { visibilityState: 'visible' })
  return Object.assign(new EventTarget(), {
    document,
    localStorage,
    navigator: { userAgent: '', maxTouchPoints: 0, language: 'en' },
    screen: { width: 1440, height: 900 },
    innerWidth: 1000,
    innerHeight: 700,
    devicePixelRatio: 2,
  }) as unknown as Window & { readonly document: { visibilityState: string } & EventTarget }
}

/** Settles when the cell holds true, at once when it already does. */
export function whenTrue(cell: ReadableValue<boolean>): Promise<void> {
  if (cell.get()) return Promise.resolve()
  return new Promise((resolve) => {
    const stop = cell.subscribe((value) => {
      if (!value) return
      stop()
      resolve()
    })
  })
}
