import type { Page } from 'playwright-core'
import { afterEach, expect, it } from 'vitest'
import { dayMs, instantOf } from '#core/base/days.ts'
import { testRide, testSamples } from '#core/testing/test-ride.ts'
import { type RunningApp, startApp } from './harness.ts'

let app: RunningApp

afterEach(() => app?.close())

it('asks on Today about the FTP that the rides point to, and keeps every answer about a ride', async () => {
  app = await startApp()
  const minute = 60_000
  for (const [index, daysAgo] of [9, 6, 2].entries()) {
    const samples = testSamples(25 * 60).map((sample) => ({ ...sample, powerWatts: 280 }))
    await save(app.page, { id: `ride_${index}`, samples }, Date.now() - daysAgo * dayMs)
  }
  await save(app.page, { id: 'ride_today' }, Date.now() - minute)
  await app.stop()

  app = await startApp({ userData: app.userData })
  const { page } = app
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
  await page.getByText('Recent rides suggest a higher FTP').waitFor()

  await button(/, see the ride$/).click()
  const felt = page.getByRole('region', { name: 'How it felt' })
  await felt.getByRole('button', { name: 'Add' }).click()
  await felt.getByRole('radio', { name: 'Heavy' }).click()
  await button('‹ Today').first().click()
  await button('4 of 5').click()
  const answers = () =>
    page.evaluate(async () => (await window.ormelo.invoke('rides:get', 'ride_today'))?.response)
  await expect.poll(answers).toMatchObject({ legs: 'heavy', rpe: 4 })
})

async function save(page: Page, fields: Parameters<typeof testRide>[0], startedAt: number): Promise<void> {
  const ride = testRide({ ...fields, startedAt: instantOf(startedAt) })
  const endedAt = instantOf(startedAt + ride.samples.length * 1000)
  const text = JSON.stringify({ ...ride, endedAt })
  await page.evaluate((given) => window.ormelo.invoke('rides:save', JSON.parse(given)), text)
}
