import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { createRideStore } from '#account/rides/ride-store.ts'
import type { Figure } from './figure.ts'
import { addRides } from './history.ts'
import type { Hold } from './loop-watch.ts'
import { riddenCheckpoint } from './ridden.ts'
import { createRider, libraryFills, pairTrainer, withApp } from './rider.ts'
import { median } from './timing.ts'

const runs = 3
/** By then everything has begun that waits for a moment after the start. */
const longEnoughMs = 8_000

export async function loopHoldsFigure(): Promise<Figure> {
  const longest: number[] = []
  while (longest.length < runs) longest.push(await longestHold())
  return {
    what: 'Longest hold of the main process, early in a new rider’s ride',
    value: { ms: median(longest) },
    aim: { ms: 20 },
  }
}

/** The rider goes on with a ride at once, while the library still fills and old rides want to be worked through. */
async function longestHold(): Promise<number> {
  const rider = await createRider(pairTrainer)
  try {
    await rider.change(async (db) => {
      await addRides(db, 60)
      await db.execute('UPDATE ride SET power_curve = NULL, weighted_curve = NULL')
      const begun = { seconds: 60, plannedSeconds: 3600, startedAt: Date.now() - 60_000 }
      await createRideStore({ db }).saveCheckpoint(riddenCheckpoint(begun))
    })
    const file = join(rider.userData, 'holds.json')
    const watch = `--import ${join(import.meta.dirname, 'loop-watch.js')}`
    const { userData } = rider
    const options = { userData, env: { NODE_OPTIONS: watch, BENCH_HOLDS: file } }
    const [ridesSince, until] = await withApp(options, async ({ page }) => {
      await page.getByRole('button', { name: 'Resume' }).click()
      const from = Date.now()
      await libraryFills(page)
      await wait(longEnoughMs)
      return [from, Date.now()] as const
    })
    const holds: readonly Hold[] = JSON.parse(await readFile(file, 'utf8'))
    const onRide = holds.filter(({ endedAt, ms }) => endedAt - ms > ridesSince && endedAt < until)
    return Math.max(0, ...onRide.map(({ ms }) => ms))
  } finally {
    await rider.remove()
  }
}
