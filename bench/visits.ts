import { createRideStore } from '#account/rides/ride-store.ts'
import { addDays, dayMs, todayLocalDate } from '#core/base/days.ts'
import { open, timeUntilDrawn } from './drawn.ts'
import type { Figure } from './figure.ts'
import { riddenRide } from './ridden.ts'
import { type Rider, withApp } from './rider.ts'
import { compareTimes } from './timing.ts'

const runs = 5
const hours = 24

/** Each against what the page can't do without for it: the answer that it shows, read alone. */
export async function visitFigures(rider: Rider): Promise<readonly Figure[]> {
  const ride = riddenRide({ seconds: hours * 3600, startedAt: Date.now() - 2 * dayMs })
  await rider.change((db) => createRideStore({ db }).save(ride))
  return withApp({ userData: rider.userData }, async ({ page }) => {
    await page.getByRole('link', { name: 'Rides' }).waitFor()
    const visit = async (address: string) => {
      await timeUntilDrawn(page, () => open(page, '#/settings/how-ormelo-works'))
      return timeUntilDrawn(page, () => open(page, address))
    }
    const readRide = (id: string) =>
      page.evaluate(async (rideId) => {
        const startedAt = performance.now()
        await window.ormelo.invoke('rides:get', rideId)
        return performance.now() - startedAt
      }, id)
    const today = todayLocalDate()
    const readToday = () =>
      page.evaluate(
        async (range) => {
          const startedAt = performance.now()
          await Promise.all([
            window.ormelo.invoke('calendar:weeks', range),
            window.ormelo.invoke('rides:list', { limit: 1 }),
          ])
          return performance.now() - startedAt
        },
        { from: addDays(today, -7), to: addDays(today, 27) },
      )
    return [
      {
        what: `Opening the review of a ${hours}-hour ride; reading it alone`,
        ...(await compareTimes(
          runs,
          () => visit(`#/rides/${ride.id}`),
          () => readRide(ride.id),
        )),
        aim: { times: 4 },
      },
      {
        what: 'A visit to Today with 2,000 rides; reading its weeks alone',
        ...(await compareTimes(runs, () => visit('#/'), readToday)),
        aim: { times: 4 },
      },
    ]
  })
}
