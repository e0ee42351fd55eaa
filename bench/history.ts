import { openAccountDatabase } from '#account/database/open-database.ts'
import { createRideStore } from '#account/rides/ride-store.ts'
import { dayMs, instantOf } from '#core/base/days.ts'
import { newId } from '#core/base/ids.ts'
import { riddenRide } from './ridden.ts'

const rideSeconds = 3600
const differentRides = 12
const ridesAtOnce = 100

/** Gives an account without rides this many, an hour each, one on every day up to yesterday. */
export async function addRides(databasePath: string, count: number): Promise<void> {
  const db = openAccountDatabase(databasePath)
  // a crash would cost nothing but this run
  await db.execute('PRAGMA journal_mode = OFF; PRAGMA synchronous = OFF')
  const startOf = (index: number) => Date.now() - (index + 1) * dayMs
  const models = Array.from({ length: Math.min(count, differentRides) }, (_, index) =>
    riddenRide(rideSeconds, startOf(index), 80 + 3 * index),
  )
  for (const ride of models) await createRideStore({ db }).save(ride)

  // the others are copied where they lie: a ride's samples alone are half a megabyte
  const own = ['id', 'started_at', 'ended_at']
  const columns = await db.query("SELECT name FROM pragma_table_info('ride')")
  const copied = columns.map(({ name }) => String(name)).filter((name) => !own.includes(name))
  const copy = `INSERT INTO ride (${[...own, ...copied]}) SELECT ?, ?, ?, ${copied} FROM ride WHERE id = ?`
  for (let start = models.length; start < count; start += ridesAtOnce) {
    await db.transaction(async (handle) => {
      for (let index = start; index < Math.min(start + ridesAtOnce, count); index += 1) {
        const at = startOf(index)
        const times = [instantOf(at), instantOf(at + rideSeconds * 1000)]
        await handle.execute(copy, [newId('ride', at), ...times, models[index % models.length]!.id])
      }
    })
  }
  await db.close()
}
