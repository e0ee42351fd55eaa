import { afterEach, it } from 'vitest'
import { todayLocalDate } from '#core/base/days.ts'
import { type RunningApp, startApp } from './harness.ts'
import { pairDevices } from './pair-devices.ts'

let app: RunningApp

afterEach(() => app?.close())

it("starts today's planned ride, and shows it as done once it was ridden", async () => {
  app = await startApp()
  const { page } = app
  await pairDevices(page, ['Sim Trainer'])
  await page.evaluate(async (date) => {
    const { invoke } = window.ormelo
    const workout = await invoke('workouts:saveCustom', {
      name: 'Short Spin',
      description: 'A few easy seconds.',
      steps: [{ kind: 'steady', seconds: 5, pct: 60 }],
      texts: [],
    })
    await invoke('schedule:addWorkout', { workoutId: workout.id, date })
  }, todayLocalDate())

  await page.getByRole('link', { name: 'Today' }).click()
  const card = page.getByRole('article').filter({ hasText: 'Short Spin' })
  await card.getByRole('button', { name: 'Ride', exact: true }).waitFor()
  await page.keyboard.press('r')
  await page.getByRole('status').filter({ hasText: 'Saved' }).waitFor()
  await page.getByRole('button', { name: 'Done' }).click()

  await page.getByRole('link', { name: 'Today' }).click()
  await card.filter({ hasText: 'Done at' }).waitFor()
  await page.getByRole('button', { name: /, today: Short Spin, ridden/ }).waitFor()
})
