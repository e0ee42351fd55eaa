import {
  type CallAnswer,
  type CallArguments,
  deviceCommandChannel,
  type EventChannel,
  type EventPayloads,
  eventChannels,
  type InvokeChannel,
  invokeChannels,
  type PageBridge,
} from '#core/contract/bridge.ts'
import type { PagePort } from './shell/page/page-port.ts'

/** Builds `window.ormelo` over the connection to the main process. Runs in the page. */
export function createPageBridge(port: Omit<PagePort, 'tell'>): PageBridge {
  const allowed: ReadonlySet<string> = new Set(invokeChannels)
  const subscribe =
    <C extends EventChannel>(channel: C) =>
    (listener: (payload: EventPayloads[C]) => void) =>
      port.on(channel, (payload) => listener(payload as EventPayloads[C]))

  const subscriptions = Object.fromEntries(
    Object.entries(eventChannels).map(([name, channel]) => [name, subscribe(channel)]),
  ) as Pick<PageBridge, keyof typeof eventChannels>

  return {
    invoke: async <C extends InvokeChannel>(channel: C, ...args: CallArguments<C>) => {
      if (!allowed.has(channel)) throw new Error(`Blocked IPC channel: ${channel}`)
      try {
        return (await port.request(channel, args)) as CallAnswer<C>
      } catch (error) {
        throw withRequestId(error)
      }
    },
    sendDeviceCommand: (command) => port.post(deviceCommandChannel, command),
    ...subscriptions,
  }
}

/** Moves the server's request id from the end of the message into the error. */
function withRequestId(error: unknown): unknown {
  if (!(error instanceof Error)) return new Error(String(error))
  const [, message, requestId] = /^(.*)\n\[request (req_[0-9A-Za-z]{20})\]$/s.exec(error.message) ?? []
  return requestId === undefined ? error : Object.assign(new Error(message, { cause: error }), { requestId })
}
