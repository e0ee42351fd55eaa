import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { testCipher } from '#account/testing/account-run.ts'
import { createApiClient } from '#core/contract/api-client.ts'
import { accountChannels } from '#core/contract/bridge.ts'
import type { MessageToDeviceService } from '#core/devices/messages.ts'
import type { ServiceProcess } from './shell/service-process.ts'
import { openWorkspace, type WorkspaceOptions } from './workspace.ts'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'ormelo-workspace-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

const user = { id: 'dac_1', email: '', createdAt: '2026-10-07T10:00:00.000Z' }

it('opens', async () => {
  const events: string[] = []
  const options: WorkspaceOptions = {
    folder,
    user,
    api: createApiClient({
      baseUrl: 'http://localhost:1',
      getAccessToken: async () => undefined,
      refresh: async () => undefined,
    }),
    cipher: testCipher,
    spawnBle: () => fakeService(),
    emit: {
      sync: () => events.push('sync'),
      applied: (entities) => events.push(`applied ${entities}`),
      workoutLibrary: ({ state }) => events.push(`library ${state}`),
      planLibrary: () => {},
      scheduleActive: () => {},
      device: () => {},
    },
    device: { installId: 'ins_1', catalog: async () => undefined },
    log: (...line) => events.push(line.join(' ')),
  }
  const workspace = await openWorkspace(options)
  expect(Object.keys(workspace.handlers).sort()).toEqual([...accountChannels].sort())
  expect(await workspace.handlers['storage:get']('onboarding.newHere')).toBe(true)
  expect(await workspace.handlers['rides:list']()).toEqual({ items: [], total: 0 })
  await workspace.close()
  expect(events).toEqual([])
})

function fakeService(): ServiceProcess {
  const exits: ((code: number | undefined) => void)[] = []
  return {
    postMessage: (message: MessageToDeviceService) => {
      if (message.type === 'shutdown') for (const exit of exits) exit(0)
    },
    onMessage: () => () => {},
    onExit: (listener: (code: number | undefined) => void) => {
      exits.push(listener)
      return () => {}
    },
    kill: () => {},
  } as unknown as ServiceProcess
}
