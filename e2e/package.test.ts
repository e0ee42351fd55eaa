import { execFile } from 'node:child_process'
import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { afterEach, expect, it } from 'vitest'
import { type RunningApp, startApp } from './harness.ts'
import { openWorkout } from './open-workout.ts'
import { pairDevices } from './pair-devices.ts'
import { recordedSeconds } from './recorded-seconds.ts'

let folder: string | undefined
let app: RunningApp | undefined

afterEach(async () => {
  await app?.close()
  if (folder) await rm(folder, { recursive: true, force: true })
})

it.skipIf(process.platform !== 'linux')('packs an Ormelo that rides without its sources', async () => {
  folder = await mkdtemp(join(tmpdir(), 'ormelo package '))
  const run = promisify(execFile)
  await expect(run(process.execPath, ['scripts/package.mjs', folder])).rejects.toThrow('set ORMELO_API_URL')
  await run(process.execPath, ['scripts/package.mjs', folder], {
    env: { ...process.env, ORMELO_API_URL: 'http://127.0.0.1:9' },
  })
  const [name = ''] = await readdir(folder)
  app = await startApp({ launcher: join(folder, name, 'Ormelo'), env: { ORMELO_TRANSPORT: 'sim' } })
  const { page } = app
  await pairDevices(page, ['Sim Trainer'])
  await page.getByRole('link', { name: 'Workouts' }).click()
  await openWorkout(page, 'Alarm Clock')
  await page.getByRole('button', { name: 'Ride', exact: true }).click()
  await expect.poll(() => recordedSeconds(page)).toBeGreaterThan(0)
})
