import type { Page } from 'playwright-core'
import { todayLocalDate } from '#core/base/days.ts'

/** Plans a workout of a few seconds for today. */
export async function planShortSpin(page: Page): Promise<void> {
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
}
