import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { open, timeUntilDrawn } from './drawn.ts'
import type { Figure } from './figure.ts'
import { type Rider, withApp } from './rider.ts'
import { median } from './timing.ts'

const stepCount = 300
const changes = 9

export function editorFigures({ userData }: Rider): Promise<readonly Figure[]> {
  return withApp({ userData }, async ({ page }) => {
    await page.getByRole('link', { name: 'Rides' }).waitFor()
    const steps = Array.from({ length: stepCount }, (_, index): WorkoutStep => {
      return { kind: 'steady', seconds: 30, pct: 50 + 5 * (index % 12) }
    })
    const { id } = await page.evaluate((given) => window.ormelo.invoke('workouts:saveCustom', given), {
      name: 'Three hundred',
      steps,
      texts: [],
    })
    const opened = await timeUntilDrawn(page, () => open(page, `#/library/workouts/${id}/customize`))
    await page.getByRole('heading', { name: 'Click a step to change it' }).click()
    await timeUntilDrawn(page, () => page.keyboard.press('Control+a'))
    const times: number[] = []
    for (let change = 0; change < changes; change += 1) {
      times.push(await timeUntilDrawn(page, () => page.keyboard.press(change % 2 ? 'ArrowDown' : 'ArrowUp')))
    }
    return [
      { what: `Opening the editor with ${stepCount} steps`, value: { ms: opened }, aim: { ms: 500 } },
      { what: 'A change of all of them', value: { ms: median(times) }, aim: { ms: 100 } },
    ]
  })
}
