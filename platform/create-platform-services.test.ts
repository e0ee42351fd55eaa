import { expect, it } from 'vitest'
import type { AppPlatform } from '#core/contract/bridge.ts'
import type { FolderStatus } from '#core/contract/records/session-state.ts'
import { createFakeClock } from '#core/testing/fake-clock.ts'
import { createPlatformServices } from './create-platform-services.ts'
import {
  type Answers,
  appInfo,
  browserWindow,
  createTestPage,
  deviceSession,
  memoryStore,
} from './testing/test-page.ts'

const folders = (watching: boolean): FolderStatus => ({
  watching,
  folder: '~/Downloads',
  backlog: 0,
  batches: [],
})

function open(platform: AppPlatform, answers: Answers = {}) {
  const page = createTestPage({
    'import:status': () => ({ state: 'idle' }),
    'folder:status': () => folders(false),
    'window:getMode': () => 'full',
    'window:getGraphView': () => ({ heartRateOverlay: true, cadenceOverlay: false, zoomed: false }),
    'localApps:detect': () => ({ trainerroad: false, zwift: false }),
    ...answers,
  })
  const options = { clock: createFakeClock(), page: browserWindow(memoryStore()) }
  const services = createPlatformServices(page.bridge, { ...appInfo, platform }, deviceSession, options)
  return { ...page, services }
}

it('each system has what it can give', async () => {
  const given = (platform: AppPlatform) => {
    const { localApps, window, devices, keepAwake, support } = open(platform).services
    return [localApps, window, devices, keepAwake, support].map(Boolean)
  }
  expect(given('macos')).toEqual([true, true, true, true, true])
  expect(given('windows')).toEqual([false, true, true, true, true])
  expect(given('web')).toEqual([false, true, true, true, true])
})

it('what the main process tells counts before a slower answer', async () => {
  let answer = (_: FolderStatus) => {}
  const slow = new Promise<FolderStatus>((resolve) => {
    answer = resolve
  })
  const { services, tell } = open('macos', { 'folder:status': () => slow })
  tell('onFolder', folders(true))
  answer(folders(false))
  await expect.poll(() => services.window?.graphView?.get().heartRateOverlay).toBe(true)
  expect(services.folders?.status.get()?.watching).toBe(true)
})
