import { findRequestId } from '#core/base/failure.ts'
import type { EntityId } from '#core/base/ids.ts'
import { deviceCommandChannel } from '#core/contract/bridge.ts'
import type { ApiClient } from '#core/contract/client/api-client.ts'
import type { SessionState } from '#core/contract/records/session-state.ts'
import { sendSignedOutFailures } from '#core/contract/usage/signed-out-failures.ts'
import type { MessageToPage } from '#core/devices/messages.ts'
import { callFailure } from './accounts/call-failure.ts'
import type { Workspace } from './accounts/workspace.ts'
import type { AppHandlers } from './app-handlers.ts'
import { parseDeviceCommand, refuseDeviceRequest } from './devices/device-commands.ts'
import type { PageMessage, PageRequest } from './shell/page-connection.ts'

interface ChannelDispatchOptions {
  readonly appHandlers: AppHandlers
  workspace(): Pick<Workspace, 'handlers' | 'sendDevice'> | undefined
  session(): SessionState
  readonly anonymous: Pick<ApiClient, 'activity.installEvents'>
  readonly installId: EntityId
  /** The folder of the rider's data. */
  readonly userData: string
  setRideActive(active: boolean): void
  sendToPage(message: MessageToPage): void
}

interface ChannelDispatch {
  answer(request: PageRequest): Promise<unknown>
  receive(message: PageMessage): void
}

type AnyHandlers = Readonly<Record<string, ((...args: readonly unknown[]) => unknown) | undefined>>

/** Leads the page's calls to the handlers of the application or of the open account. */
export function createChannelDispatch(options: ChannelDispatchOptions): ChannelDispatch {
  const appHandlers: AnyHandlers = options.appHandlers

  const answer = async ({ trusted, channel, args }: PageRequest) => {
    if (!trusted) throw new Error('Rejected IPC from an untrusted sender')
    const accountHandlers: AnyHandlers = options.workspace()?.handlers ?? {}
    const handlers = Object.hasOwn(appHandlers, channel) ? appHandlers : accountHandlers
    const handler = Object.hasOwn(handlers, channel) ? handlers[channel] : undefined
    if (handler) return handler(...args)
    if (channel === 'activity:record' && options.session().state === 'signedOut') {
      return sendSignedOutFailures(options.anonymous, options.installId, args[0])
    }
    throw new Error('Sign in first.')
  }

  return {
    answer: (request) =>
      answer(request).catch((error: unknown) => {
        const told = callFailure(error, options.userData)
        if (told !== error) console.error(`[main] ${request.channel} failed`, error)
        throw withRequestIdTail(told)
      }),
    receive({ trusted, channel, message }) {
      if (!trusted || channel !== deviceCommandChannel) return
      const command = parseDeviceCommand(message)
      if (command?.type === 'setRideActive') options.setRideActive(command.active)
      const workspace = options.workspace()
      if (command && workspace) {
        workspace.sendDevice(command)
        return
      }
      const refusal = refuseDeviceRequest(message, command ? 'Sign in first.' : undefined)
      if (refusal) options.sendToPage(refusal)
    },
  }
}

/** Only the message crosses to the page, so the server's request id travels at its end. */
function withRequestIdTail(error: unknown): unknown {
  const requestId = findRequestId(error)
  if (requestId === undefined || !(error instanceof Error)) return error
  return new Error(`${error.message}\n[request ${requestId}]`, { cause: error })
}
