import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Auth } from '#account/session/account-client.ts'
import type { AppInfo } from '#core/contract/bridge.ts'
import { type AppHandlers, appHandlers } from './app-handlers.ts'
import { folderFiles } from './file-services.ts'
import { createPowerSave } from './windows/power-save.ts'
import type { WindowModes } from './windows/window-modes.ts'

let folder: string
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ormelo-files-'))
})
afterEach(() => rm(folder, { recursive: true }))

function handling() {
  const keepAwake = vi.fn()
  const openExternal = vi.fn(async () => {})
  const showInFolder = vi.fn(async () => {})
  const { handlers, releaseAllKeepAwake } = appHandlers({
    info: {} as AppInfo,
    files: folderFiles(folder, showInFolder),
    powerSave: createPowerSave(keepAwake),
    windowMode: {} as WindowModes,
    graphView: () => ({ heartRateOverlay: false, cadenceOverlay: false, zoomed: false }),
    setRideScreen: () => {},
    openExternal,
    auth: {} as Auth,
    support: { send: async () => ({ id: 'prb_1' }) },
  })
  return { handlers, releaseAllKeepAwake, keepAwake, openExternal, showInFolder }
}

it('saves under the name alone, and shows only what it saved', async () => {
  const { handlers, showInFolder } = handling()
  const bytes = new TextEncoder().encode('ride')
  expect(await handlers['files:save']('../../elsewhere/ride.fit', bytes)).toBe('ride.fit')
  expect(await readFile(join(folder, 'ride.fit'), 'utf8')).toBe('ride')
  await handlers['files:reveal']('ride.fit')
  expect(showInFolder).toHaveBeenCalledWith(join(folder, 'ride.fit'))
  await rm(join(folder, 'ride.fit'))
  await expect(handlers['files:reveal']('ride.fit')).rejects.toThrow(
    'ride.fit is no longer where it was saved',
  )
  await expect(handlers['files:reveal']('other.fit')).rejects.toThrow(
    'other.fit was not saved in this session',
  )
  await expect(folderFiles(join(folder, 'gone'), showInFolder).save('ride.fit', bytes)).rejects.toThrow(
    /^Ormelo can’t write to .*gone\. Choose another folder\.$/,
  )
})

it('picks the one file of the kind from the folder of a test', async () => {
  const { handlers } = handling()
  await mkdir(join(folder, 'notes'))
  await writeFile(join(folder, 'Ride.FIT'), 'ride')
  expect(await handlers['files:pick'](['fit'])).toMatchObject({ name: 'Ride.FIT' })
  await writeFile(join(folder, 'workout.zwo'), 'workout')
  await expect(handlers['files:pick'](['fit', 'zwo'])).rejects.toThrow('exactly one of .fit, .zwo; found 2')
  expect(() => handlers['files:pick'](['*'])).toThrow('Invalid file extensions')
})

it('holds at most eight requests to stay awake, and lets go of all with the page', () => {
  const { handlers, releaseAllKeepAwake, keepAwake } = handling()
  const ids = Array.from({ length: 8 }, () => handlers['keepAwake:acquire']())
  expect(() => handlers['keepAwake:acquire']()).toThrow('Too many keep-awake requests.')
  handlers['keepAwake:release'](ids[0])
  handlers['keepAwake:release']('unknown')
  handlers['keepAwake:acquire']()
  expect(keepAwake).not.toHaveBeenCalledWith(false)
  releaseAllKeepAwake()
  expect(keepAwake).toHaveBeenLastCalledWith(false)
})

it('opens safe addresses alone', async () => {
  const { handlers, openExternal } = handling()
  for (const address of ['https://example.com/a', 'http://localhost:4000/', 'http://[::1]/']) {
    await handlers['links:open'](address)
    expect(openExternal).toHaveBeenLastCalledWith(address)
  }
  await handlers['links:open'](' https://example.com/" &calc')
  expect(openExternal).toHaveBeenLastCalledWith('https://example.com/%22%20&calc')
  for (const address of [
    'http://example.com',
    'file:///etc/passwd',
    'javascript:alert(1)',
    'no address',
    7,
  ]) {
    expect(() => handlers['links:open'](address)).toThrow('That address cannot be opened.')
  }
})

it.each<[keyof AppHandlers, readonly unknown[], string]>([
  ['auth:sendSignInEmail', ['x'.repeat(255)], 'Invalid email'],
  ['auth:sendSignInEmail', ['rider@example.org', { withDeviceRides: 1 }], 'Invalid options'],
  ['auth:signInToExisting', [{ other: true }], 'Invalid options'],
  ['auth:confirmSignIn', ['1'.repeat(41)], 'Invalid code'],
  ['auth:confirmSignInLink', [5], 'Invalid link'],
  ['window:setRideScreen', [true, 'yes'], 'Invalid ride screen'],
  ['window:showCue', [' '], 'Invalid cue'],
  ['support:send', [{ where: 'the moon' }], 'This is a bug in Ormelo, so trying again won’t help.'],
])('%s refuses %j', (channel, args, message) => {
  const { handlers } = handling()
  expect(() => handlers[channel](...args)).toThrow(message)
})
