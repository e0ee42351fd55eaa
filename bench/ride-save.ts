import { closeSync, fsyncSync, openSync, writeSync } from 'node:fs'
import { join } from 'node:path'
import { openAccountDatabase } from '#account/database/open-database.ts'
import { createRideStore } from '#account/rides/ride-store.ts'
import { dayMs } from '#core/base/days.ts'
import { newId } from '#core/base/ids.ts'
import { parseRide } from '#core/contract/inputs/ride-check.ts'
import type { RideWithSamples } from '#core/contract/records/ride-records.ts'
import type { Figure } from './figure.ts'
import { riddenRide } from './ridden.ts'
import { type Rider, withApp } from './rider.ts'
import { compare, median } from './timing.ts'

const hours = 4
const runs = 15

/** Ends the ride as the page does, first without the page and then from it. */
export async function rideSaveFigures(rider: Rider): Promise<readonly Figure[]> {
  const ride = riddenRide({ seconds: hours * 3600, startedAt: Date.now() - dayMs })
  const db = openAccountDatabase(rider.databasePath)
  const rides = createRideStore({ db })
  const { value, floor } = await compare(
    runs,
    () => rides.save(parseRide({ ...ride, id: newId('ride') })),
    () => writeSynced(join(rider.userData, 'samples.json'), JSON.stringify(ride.samples)),
  )
  await db.close()
  const ms = await withApp({ userData: rider.userData }, ({ page }) =>
    page.evaluate(
      async ({ text, ids }) => {
        const ride: RideWithSamples = JSON.parse(text)
        const times: number[] = []
        for (const id of ids) {
          const startedAt = performance.now()
          await window.ormelo.invoke('rides:save', { ...ride, id })
          times.push(performance.now() - startedAt)
        }
        return times
      },
      { text: JSON.stringify(ride), ids: Array.from({ length: runs }, () => newId('ride')) },
    ),
  )
  return [
    {
      what: `Saving a ${hours}-hour ride; its samples as a JSON file`,
      value,
      floor,
      aim: { times: 4 },
    },
    { what: 'The same from the page, over the bridge', value: { ms: median(ms) }, floor, aim: { ms: 500 } },
  ]
}

function writeSynced(path: string, text: string): void {
  const file = openSync(path, 'w')
  writeSync(file, text)
  fsyncSync(file)
  closeSync(file)
}
