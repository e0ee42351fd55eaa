import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, it } from 'vitest'
import { type RunningApp, startApp } from './harness.ts'
import { pairDevices } from './pair-devices.ts'

let app: RunningApp
let folder: string

afterEach(async () => {
  await app?.close()
  await rm(folder, { recursive: true, force: true })
})

it('shows what the devices said, presses their buttons and lets them drop out', async () => {
  folder = await mkdtemp(join(tmpdir(), 'ormelo-log-'))
  app = await startApp()
  await pairDevices(app.page, ['Sim Trainer', 'Zwift Click'])
  await app.stop()

  app = await startApp({ userData: app.userData, env: { ORMELO_E2E_FILES_DIR: folder } })
  const { page } = app
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const place = (name: string) => page.getByRole('link', { name, exact: true })
  await place('Debug').click()
  const log = page.getByRole('region', { name: 'Byte log', exact: true })
  const linesOf = async (device: string) => {
    await button('Refresh').click()
    await button('Refresh').waitFor()
    return log.getByRole('row').filter({ hasText: device }).count()
  }
  await expect.poll(() => linesOf('Sim Trainer')).toBeGreaterThan(3)
  await expect.poll(() => linesOf('Zwift Click')).toBeGreaterThan(3)
  await button('Copy').click()
  await log.getByRole('status').filter({ hasText: 'to the clipboard.' }).waitFor()
  await button('Export…').click()
  await log.getByRole('status').filter({ hasText: 'Saved ormelo-byte-log-' }).waitFor()
  const [name] = await readdir(folder)
  const text = await readFile(join(folder, name!), 'utf8')
  await log.getByText(`${text.split('\n').length} lines`).waitFor()

  const before = await linesOf('Zwift Click')
  await button('Press Plus on Zwift Click').click()
  await expect.poll(() => linesOf('Zwift Click')).toBeGreaterThan(before)

  await button('Simulate dropout').click()
  await page.getByText('Sim Trainer is offline for 5 seconds, then it should reconnect.').waitFor()

  // while debugging is hidden, its address shows the devices
  await page.keyboard.press('Control+Shift+D')
  const tiles = page.getByRole('list', { name: 'Ride data' })
  await tiles.getByText('Reconnecting').first().waitFor()
  expect([await place('Debug').count(), await place('Devices').getAttribute('aria-current')]).toEqual([
    0,
    'page',
  ])
  await tiles.getByText('Reconnecting').first().waitFor({ state: 'detached' })
  await page.keyboard.press('Control+Shift+D')
  await page.getByRole('heading', { name: 'Debug', level: 1 }).waitFor()
})
