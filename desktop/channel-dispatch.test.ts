import { expect, it, vi } from 'vitest'
import { createApiClient } from '#core/contract/client/api-client.ts'
import type { SessionState } from '#core/contract/records/session-state.ts'
import type { Workspace } from './accounts/workspace.ts'
import type { AppHandlers } from './app-handlers.ts'
import { createChannelDispatch } from './channel-dispatch.ts'
import { createPageBridge } from './page-bridge.ts'

function dispatching(session: SessionState = { state: 'signedOut' }) {
  const events: string[] = []
  const handlers = { 'storage:get': vi.fn(async (): Promise<unknown> => 'kept') }
  let workspace: Pick<Workspace, 'handlers' | 'sendDevice'> | undefined = {
    handlers: handlers as unknown as Workspace['handlers'],
    sendDevice: ({ type }) => events.push(`device ${type}`),
  }
  const answers: unknown[] = []
  const dispatch = createChannelDispatch({
    appHandlers: { 'window:getMode': () => 'full' } as unknown as AppHandlers,
    workspace: () => workspace,
    session: () => session,
    anonymous: { 'activity.installEvents': vi.fn() },
    installId: 'ins_1',
    userData: '/data',
    setRideActive: (active) => events.push(`riding ${active}`),
    sendToPage: (message) => answers.push(message),
  })
  const call = (channel: string, ...args: unknown[]) => dispatch.answer({ trusted: true, channel, args })
  const command = (message: unknown, trusted = true) =>
    dispatch.receive({ trusted, channel: 'device:command', message })
  const closeWorkspace = () => {
    workspace = undefined
  }
  return { dispatch, handlers, events, answers, call, command, closeWorkspace }
}

it('leads each call to its handler, and asks to sign in where no account is open', async () => {
  const { call, closeWorkspace } = dispatching()
  expect(await call('window:getMode')).toBe('full')
  expect(await call('storage:get', 'key')).toBe('kept')
  await expect(call('constructor')).rejects.toThrow('Sign in first.')
  closeWorkspace()
  await expect(call('storage:get', 'key')).rejects.toThrow('Sign in first.')
  await expect(call('activity:record', { events: [{ kind: 'view' }] })).rejects.toThrow('Invalid events')
})

it('brings the id of a failed request to the page', async () => {
  const { dispatch, handlers } = dispatching()
  const requestId = 'req_0123456789abcdefghij'
  handlers['storage:get'].mockRejectedValue(
    new Error('The plan is gone.', { cause: Object.assign(new Error(), { requestId }) }),
  )
  const bridge = createPageBridge({
    request: (channel, args) =>
      dispatch
        .answer({ trusted: true, channel, args })
        .catch((error: Error) => Promise.reject(new Error(error.message))),
    post: () => {},
    on: () => () => {},
  })
  await expect(bridge.invoke('storage:get', 'key')).rejects.toMatchObject({
    message: 'The plan is gone.',
    requestId,
  })
})

it('says in a sentence why the database or the server did not do it', async () => {
  const { call, handlers } = dispatching()
  const failed = (code: string) => Object.assign(new Error('database is locked'), { code })
  handlers['storage:get'].mockRejectedValueOnce(failed('SQLITE_BUSY_SNAPSHOT'))
  await expect(call('storage:get')).rejects.toThrow(
    'Something else is using your data. Wait a moment, then try again.',
  )
  handlers['storage:get'].mockRejectedValueOnce(failed('SQLITE_ERROR'))
  await expect(call('storage:get')).rejects.toThrow('Ormelo could not read or write your data. Try again.')

  // a network on the way may answer with a page of its own
  const api = createApiClient({
    baseUrl: 'http://localhost',
    getAccessToken: async () => 'one',
    refresh: async () => undefined,
    fetch: async () => new Response('<html>Welcome</html>'),
  })
  handlers['storage:get'].mockImplementationOnce(() => api['integrations.list']())
  await expect(call('storage:get')).rejects.toThrow(
    /^The server sent something unexpected\.\n\[request \w+\]$/,
  )
})

it('notes a ride before the device service hears of it, also without an account', () => {
  const { command, events, closeWorkspace } = dispatching()
  command({ type: 'setRideActive', active: true })
  closeWorkspace()
  command({ type: 'setRideActive', active: false })
  expect(events).toEqual(['riding true', 'device setRideActive', 'riding false'])
})

it('refuses device requests that go nowhere, and hears no one but its page', () => {
  const { command, answers, events, closeWorkspace } = dispatching()
  command({ type: 'setRideActive', active: true }, false)
  command({ type: 'request', requestId: 1, request: { name: 'dance' } })
  closeWorkspace()
  command({ type: 'request', requestId: 2, request: { name: 'stopTrainer' } })
  expect(events).toEqual([])
  expect(answers).toEqual([
    { type: 'response', requestId: 1, ok: false, error: 'That request was not valid.' },
    { type: 'response', requestId: 2, ok: false, error: 'Sign in first.' },
  ])
})
