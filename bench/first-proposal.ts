import { open, timeUntilDrawn } from './drawn.ts'
import type { Figure } from './figure.ts'
import { type Rider, withApp } from './rider.ts'

/** The first plan that is proposed reads the whole library of plans. */
export function firstProposalFigure({ userData }: Rider): Promise<Figure> {
  return withApp({ userData }, async ({ page }) => {
    await page.getByRole('link', { name: 'Rides' }).waitFor()
    await open(page, '#/goal')
    await page.getByRole('radio', { name: 'Fitness' }).click()
    await page.getByRole('button', { name: 'Next', exact: true }).click()
    const ask = page.getByRole('button', { name: /^Yes, show me plans/ })
    await ask.waitFor()
    const ms = await timeUntilDrawn(page, () => ask.evaluate((button: HTMLElement) => button.click()))
    await page.getByRole('button', { name: 'Choose this plan' }).waitFor()
    return { what: 'The first proposal of a plan', value: { ms }, aim: { ms: 1_000 } }
  })
}
