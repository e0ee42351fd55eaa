import type { Page } from 'playwright-core'
import { putWellnessDay } from '#account/nights/wellness-day-store.ts'
import { makeNights } from '#account/testing/made-nights.ts'
import { todayLocalDate } from '#core/base/days.ts'
import { nightTrackers } from '#core/nights/tracker-readings.ts'
import { open, press, timeUntilDrawn } from './drawn.ts'
import type { Figure } from './figure.ts'
import { type Rider, withApp } from './rider.ts'
import { median } from './timing.ts'

const steps = 5
const moves = 40

/** The rider of the other measurements also wears three sleep trackers, for three years. */
export async function nightsFigures(rider: Rider): Promise<readonly Figure[]> {
  const nights = makeNights({ today: todayLocalDate(), trackers: nightTrackers })
  await rider.change((db) =>
    db.transaction(async (handle) => {
      for (const night of nights) await putWellnessDay(handle, night)
    }),
  )
  return withApp({ userData: rider.userData }, async ({ page }) => {
    await page.getByRole('link', { name: 'Nights' }).waitFor()
    const first = await timeUntilDrawn(page, () => open(page, '#/nights'))
    const half = await timeUntilDrawn(page, () => open(page, '#/nights/6m'))
    const back: number[] = []
    for (let step = 0; step < steps; step += 1) {
      back.push(await timeUntilDrawn(page, () => press(page, 'Earlier window')))
    }
    const tracker = await timeUntilDrawn(page, () => open(page, '#/nights/eight-sleep/6m'))
    const name = `${nights.length.toLocaleString('en-GB')} nights`
    return [
      { what: `First drawing of ${name}`, value: { ms: first }, aim: { ms: 500 } },
      { what: 'Six months of all trackers', value: { ms: half }, aim: { ms: 500 } },
      { what: 'Half a year further back', value: { ms: median(back) }, aim: { ms: 300 } },
      { what: 'Six months of one tracker, in eleven charts', value: { ms: tracker }, aim: { ms: 500 } },
      { what: 'A day read under the pointer', value: { ms: await timeOfReading(page) }, aim: { ms: 16 } },
    ]
  })
}

/** What the page works for each move of the pointer over a chart. */
function timeOfReading(page: Page): Promise<number> {
  return page.evaluate(async (count) => {
    const plot = document.querySelector('[data-chart] [role="group"]')!
    const { left, top, width } = plot.getBoundingClientRect()
    const times: number[] = []
    for (let move = 0; move < count; move += 1) {
      const startedAt = performance.now()
      const clientX = left + (width * (move + 0.5)) / count
      plot.dispatchEvent(new PointerEvent('pointermove', { bubbles: true, clientX, clientY: top + 5 }))
      await new Promise((resolve) => queueMicrotask(() => resolve(undefined)))
      plot.getBoundingClientRect()
      times.push(performance.now() - startedAt)
      await new Promise(requestAnimationFrame)
    }
    return times.toSorted((a, b) => a - b)[Math.floor(count / 2)]!
  }, moves)
}
