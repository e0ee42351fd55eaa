import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterEach, expect, it } from 'vitest'
import { type AppOptions, mainProgram, type RunningApp, startApp } from './harness.ts'

let app: RunningApp

const start = async (options?: AppOptions) => {
  app = await startApp(options)
  return app
}

afterEach(() => app?.close())

const answerOf = (page: Page, channel: string, ...args: readonly unknown[]) =>
  page.evaluate(
    ([name, given]) => {
      const invoke = window.ormelo.invoke as (...call: readonly unknown[]) => Promise<unknown>
      return invoke(name, ...given).catch((error: unknown) => String(error))
    },
    [channel, args] as const,
  )

it('answers its own page, and no frame in it', async () => {
  const { page } = await start()
  expect(await answerOf(page, 'app:info')).toMatchObject({
    name: 'Ormelo',
    isPackaged: false,
    platform: 'web',
  })
  expect(await answerOf(page, 'App:info')).toBe('Error: Blocked IPC channel: App:info')
  const fromFrame = await page.evaluate(() => {
    const frame = document.body.appendChild(document.createElement('iframe'))
    return frame.contentWindow!.ormelo.invoke('app:info').catch(String)
  })
  expect(fromFrame).toBe('Error: Rejected IPC from an untrusted sender')
})

it('stays on its page when the rider goes back from the first screen', async () => {
  const { page } = await start()
  await page.getByRole('heading', { level: 1 }).waitFor()
  await expect.poll(() => page.evaluate(() => history.length)).toBe(1)
})

it('starts the device service again after it died', async () => {
  const { page, main } = await start()
  const service = () => Number(execFileSync('pgrep', ['-P', String(main.pid), '-f', 'ormelo-ble']))
  const first = service()
  await page.evaluate(() => {
    window.ormelo.onDeviceEvent((event) => {
      if (event.type === 'hostDown') document.title = event.permanent ? 'down for good' : 'down'
    })
  })
  process.kill(first, 'SIGKILL')
  await page.waitForFunction(() => document.title === 'down')
  await expect.poll(service).not.toBe(first)
  const found = page.evaluate(
    () =>
      new Promise((resolve) => {
        window.ormelo.onDeviceEvent((event) => {
          if (event.type === 'discovered' && event.devices.length > 0) resolve(event.devices[0]?.name)
        })
        window.ormelo.sendDeviceCommand({ type: 'startScan' })
      }),
  )
  expect(await found).toBe('Sim Trainer')
})

it('loads a crashed page again, but leaves one alone that keeps crashing', async () => {
  const { page, log } = await start()
  const session = await page.context().newCDPSession(page)
  let reloads = 0
  session.on('Inspector.targetReloadedAfterCrash', () => {
    reloads += 1
  })
  const logAfterCrash = () => {
    // a page that is still loading refuses, until the next time
    session.send('Page.crash').catch(() => undefined)
    return log()
  }
  await expect.poll(logAfterCrash).toContain('the window keeps crashing; leaving it as it is')
  expect(reloads).toBeGreaterThanOrEqual(3)
})

it('brings the first window forward at a second start', async () => {
  const { page, userData } = await start()
  const session = await page.context().newCDPSession(page)
  const { windowId } = await session.send('Browser.getWindowForTarget')
  await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } })

  const second = spawn(process.execPath, [mainProgram], {
    env: { ...process.env, ORMELO_USER_DATA_DIR: userData, ORMELO_HEADLESS: '1' },
    stdio: 'ignore',
  })
  expect(await once(second, 'exit')).toEqual([0, null])
  await expect
    .poll(() => session.send('Browser.getWindowBounds', { windowId }))
    .toMatchObject({ bounds: { windowState: 'normal' } })
})

it('closes the account and lets go of the devices when the window is closed', async () => {
  const { page, main, log } = await start()
  const ended = once(main, 'exit')
  await page.close()
  expect(await ended).toEqual([0, null])
  expect(await log()).toContain('let go of every device')
  expect(await log()).not.toContain('ERROR')
})

/** Lets Ormelo end in some way, and starts it again. */
const restartedBy = (end: (running: RunningApp) => unknown) => async (running: RunningApp) => {
  const ended = once(running.main, 'exit')
  await end(running)
  await ended
  await start({ userData: running.userData })
}

it.each([
  ['the page is loaded again', ({ page }: RunningApp) => page.reload()],
  ['the window is closed', restartedBy(({ page }) => page.close())],
  ['Ormelo is told to end', restartedBy(({ main }) => main.kill())],
])('keeps what the page writes last when %s', async (_, leave) => {
  const { page } = await start()
  await page.evaluate(() => {
    window.ormelo.onLifecycle((event) => window.ormelo.invoke('storage:set', 'last', event))
  })
  await leave(app)
  expect(await answerOf(app.page, 'storage:get', 'last')).toBe('beforeQuit')
})

it('moves the page into the small window and back', async () => {
  const { page } = await start()
  await answerOf(page, 'window:setMode', 'minimal')
  expect(await answerOf(page, 'window:getMode')).toBe('full')

  await answerOf(page, 'window:setMinimalAvailable', true)
  await answerOf(page, 'window:setMode', 'minimal')
  expect(await answerOf(page, 'window:getMode')).toBe('minimal')
  expect(await page.locator('#root').count()).toBe(0)

  await answerOf(page, 'window:setMinimalAvailable', false)
  expect(await answerOf(page, 'window:getMode')).toBe('full')
  await page.locator('#root').waitFor()
})

it('offers its menu on a button, and where the rider clicks with the other one', async () => {
  const { page } = await start()
  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByRole('menuitem', { name: 'Settings' }).click()
  await page.getByRole('heading', { name: 'Settings', level: 1 }).waitFor()

  await answerOf(page, 'window:setRideScreen', true)
  await page.mouse.click(700, 850, { button: 'right' })
  await page.getByRole('menuitemcheckbox', { name: 'Cadence Overlay' }).click()
  await expect.poll(() => answerOf(page, 'window:getGraphView')).toMatchObject({ cadenceOverlay: true })
})

it('reads the file that the rider picks', async () => {
  const { page, userData } = await start()
  const path = join(userData, 'workout.zwo')
  await writeFile(path, 'a workout')
  const session = await page.context().newCDPSession(page)
  session.on('Page.fileChooserOpened', ({ backendNodeId }) =>
    session.send('DOM.setFileInputFiles', { files: [path], backendNodeId: backendNodeId! }),
  )
  await session.send('Page.enable')
  await session.send('Page.setInterceptFileChooserDialog', { enabled: true })
  const picked = page.evaluate(async () => {
    const file = await window.ormelo.invoke('files:pick', ['zwo'])
    return file && [file.name, new TextDecoder().decode(file.bytes)]
  })
  expect(await picked).toEqual(['workout.zwo', 'a workout'])
})
