import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterEach, expect, it } from 'vitest'
import { instantOf } from '#core/base/days.ts'
import { testRide } from '#core/testing/test-ride.ts'
import { type RunningApp, startApp } from './harness.ts'

let app: RunningApp | undefined

afterEach(() => app?.close())

it('lists each ride once, with a damaged one among them', async () => {
  app = await startApp()
  const { page, userData } = app
  const rides = Array.from({ length: 52 }, (_, day) => {
    const startedAt = instantOf(Date.now() - (day + 1) * 86_400_000)
    return testRide({ id: `ride_${day + 1}`, startedAt, workoutName: `Ride ${day + 1}` })
  })
  await page.evaluate(async (text) => {
    for (const ride of JSON.parse(text)) await window.ormelo.invoke('rides:save', ride)
  }, JSON.stringify(rides))
  const files = await readdir(userData, { recursive: true })
  const db = new Database(join(userData, files.find((file) => /dac_\w+\.db$/.test(file))!))
  db.exec("UPDATE ride SET seconds_in_zone = '[' WHERE id = 'ride_7'")
  db.close()

  await page.getByRole('link', { name: 'Rides' }).click()
  const more = page.getByRole('button', { name: 'Show more' })
  await more.press('Enter')
  await expect.poll(() => page.locator(':focus').textContent()).toContain('Ride 51')
  expect(await more.count()).toBe(0)

  // who looks into a ride far down goes on from its row
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: '‹ Rides' }).press('Enter')
  await expect.poll(() => page.locator(':focus').textContent()).toContain('Ride 51')
  await page.keyboard.press('Enter')
  await page.getByRole('heading', { name: 'Ride 51' }).waitFor()
  await page.goBack()
  await expect.poll(() => page.locator(':focus').textContent()).toContain('Ride 51')
})
