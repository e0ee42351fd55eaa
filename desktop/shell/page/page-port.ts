import { errorMessageOf } from '#core/base/errors.ts'
import type { Unsubscribe } from '#core/base/observable-value.ts'
import { fromWire, toWire } from '../wire-format.ts'

/** The page's end of the connection to the main process. Runs in the page, before any of its own scripts. */
export interface PagePort {
  request(channel: string, args: readonly unknown[]): Promise<unknown>
  post(channel: string, message: unknown): void
  on(channel: string, listener: (payload: unknown) => void): Unsubscribe
  /** Tells the page's listeners what comes from the page itself. */
  tell(channel: string, payload: unknown): void
}

/** The function that the browser gives every frame of the page; the main process calls what hangs on it. */
export interface PortBinding<Tools> {
  (text: string): void
  receive?: (text: string) => void
  tools?: Tools
}

export const portBindingName = 'ormeloPort'
/** The first message of every page. */
export const readyChannel = 'shell:ready'

export type MessageFromPage =
  | { readonly id: number; readonly channel: string; readonly args: readonly unknown[] }
  | { readonly channel: string; readonly message: unknown }

export type MessageToPage =
  | { readonly id: number; readonly ok: true; readonly value?: unknown }
  | { readonly id: number; readonly ok: false; readonly error: string }
  | { readonly channel: string; readonly payload?: unknown }

/** Stands for a message that is too long for a call. */
export interface FetchedMessage {
  readonly fetch: string
  /** Of the call that it answers. */
  readonly id: number | undefined
}

export function openPagePort(binding: PortBinding<unknown>): PagePort {
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>()
  const listeners = new Map<string, Set<{ readonly call: (payload: unknown) => void }>>()
  let lastId = 0
  const send = (message: MessageFromPage) => binding(toWire(message))
  const tell = (channel: string, payload: unknown) => {
    for (const listener of [...(listeners.get(channel) ?? [])]) {
      try {
        listener.call(payload)
      } catch (error) {
        // one listener's fault must not keep the event from the others
        reportError(error)
      }
    }
  }

  const take = (message: MessageToPage) => {
    if ('id' in message) {
      const call = waiting.get(message.id)
      waiting.delete(message.id)
      if (message.ok) call?.resolve(message.value)
      else call?.reject(new Error(message.error))
      return
    }
    tell(message.channel, message.payload)
  }

  /** What came behind a message that is still being fetched: nothing overtakes it. */
  const queue: Promise<MessageToPage | undefined>[] = []
  const takeInTurn = async (message: Promise<MessageToPage | undefined>) => {
    if (queue.push(message) > 1) return
    for (let next = queue[0]; next; next = queue[0]) {
      const taken = await next
      if (taken) take(taken)
      queue.shift()
    }
  }
  binding.receive = (text) => {
    const message = fromWire(text) as MessageToPage | FetchedMessage
    if ('fetch' in message) void takeInTurn(fetchMessage(message))
    else if (queue.length > 0) void takeInTurn(Promise.resolve(message))
    else take(message)
  }

  send({ channel: readyChannel, message: undefined })

  return {
    request(channel, args) {
      lastId += 1
      const id = lastId
      return new Promise((resolve, reject) => {
        send({ id, channel, args })
        waiting.set(id, { resolve, reject })
      })
    },
    post: (channel, message) => send({ channel, message }),
    on(channel, listener) {
      const entry = { call: listener }
      const entries = listeners.get(channel) ?? new Set()
      listeners.set(channel, entries.add(entry))
      return () => {
        entries.delete(entry)
      }
    },
    tell,
  }
}

async function fetchMessage({ fetch: path, id }: FetchedMessage): Promise<MessageToPage | undefined> {
  try {
    const response = await fetch(path)
    if (!response.ok) throw new Error(`The answer could not be fetched (${response.status}).`)
    return fromWire(await response.text()) as MessageToPage
  } catch (error) {
    if (id !== undefined) return { id, ok: false, error: errorMessageOf(error) }
    reportError(error)
    return undefined
  }
}
