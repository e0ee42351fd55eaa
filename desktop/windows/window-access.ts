import type { EventChannel, EventPayloads } from '#core/contract/bridge.ts'
import type { PageWindow } from '../shell/page-window.ts'

/** The application's window for all that is wired to it before it opens: until then, nothing happens. */
export interface WindowAccess {
  current(): PageWindow | undefined
  send<C extends EventChannel>(channel: C, payload: EventPayloads[C]): void
  show(): void
  reload(): void
  opened(window: PageWindow): void
}

export function createWindowAccess(onError: (error: unknown) => void): WindowAccess {
  let current: PageWindow | undefined
  return {
    current: () => current,
    send: (channel, payload) => current?.send(channel, payload),
    show() {
      current?.bringForward().catch(onError)
    },
    reload() {
      current?.reload().catch(onError)
    },
    opened(window) {
      current = window
    },
  }
}
