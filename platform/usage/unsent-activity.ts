import { recordOf } from '#core/base/unknown-values.ts'
import type { AppSession, UsageRecorderOptions } from '#core/contract/usage/activity-recorder.ts'

/** The page's own store: it outlives a reload, and may be closed to the page or full. */
export type LocalStore = Pick<Storage, 'getItem' | 'setItem' | 'removeItem' | 'key' | 'length'>

/** Keeps what could not be sent before the page went away, for the page that follows. */
export function createUnsentActivityQueue(
  store: LocalStore | undefined,
  key: string,
  /** What an earlier recorder left under another key is sent along. */
  secondKey?: string,
): NonNullable<UsageRecorderOptions['unsent']> {
  const prefixOf = (owner: string) => `ormelo:activity:${owner}:`
  const prefixes = secondKey === undefined ? [prefixOf(key)] : [prefixOf(key), prefixOf(secondKey)]
  return {
    take: () =>
      attempt(() => {
        const names = Array.from({ length: store?.length ?? 0 }, (_, index) => store?.key(index) ?? '')
        return names
          .filter((name) => prefixes.some((prefix) => name.startsWith(prefix)))
          .sort()
          .flatMap((name) => {
            const text = store?.getItem(name) ?? '[]'
            store?.removeItem(name)
            const batches = attempt<unknown>(() => JSON.parse(text), undefined)
            return Array.isArray(batches) ? batches : []
          })
      }, []),
    keep: (sessionId, batches) =>
      attempt(() => {
        const name = `${prefixOf(key)}${sessionId}`
        if (batches.length === 0) store?.removeItem(name)
        else store?.setItem(name, JSON.stringify(batches))
      }, undefined),
  }
}

export function createActivitySessionStore(
  store: LocalStore | undefined,
  key: string,
): NonNullable<UsageRecorderOptions['sessions']> {
  const name = `ormelo:activity-session:${key}`
  return {
    load: () => attempt(() => sessionOf(JSON.parse(store?.getItem(name) ?? 'null')), undefined),
    save: (session) => attempt(() => store?.setItem(name, JSON.stringify(session)), undefined),
  }
}

function sessionOf(stored: unknown): AppSession | undefined {
  const { id, startedAt, lastMs } = recordOf(stored) ?? {}
  return typeof id === 'string' && typeof startedAt === 'string' && typeof lastMs === 'number'
    ? { id, startedAt, lastMs }
    : undefined
}

/** What the store can't do is done without: nothing of the rider's hangs on it. */
function attempt<T>(work: () => T, otherwise: T): T {
  try {
    return work()
  } catch {
    return otherwise
  }
}
