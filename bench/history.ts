import type { SqlAccess } from '#account/database/sql-access.ts'
import { createRideStore } from '#account/rides/ride-store.ts'
import { dayMs, instantOf } from '#core/base/days.ts'
import { newId } from '#core/base/ids.ts'
import { riddenRide } from './ridden.ts'

const rideSeconds = 3600
const differentRides = 12
const ridesAtOnce = 100

/** Adds rides until there are this many: an hour each, one on every day back from yesterday. */
export async function addRides(db: SqlAccess, count: number): Promise<void> {
  // a crash would cost nothing but this run
  await db.execute('PRAGMA synchronous = OFF')
  const [known] = await db.query('SELECT COUNT(*) AS rides FROM ride')
  const first = Number(known?.rides)
  const startOf = (index: number) => Date.now() - (index + 1) * dayMs
  const models = Array.from({ length: Math.min(count - first, differentRides) }, (_, index) =>
    riddenRide({ seconds: rideSeconds, startedAt: startOf(first + index), hardPct: 80 + 3 * index }),
  )
  for (const ride of models) await createRideStore({ db }).save(ride)

  // the others are copied where they lie: a ride's samples alone are half a megabyte
  const own = ['id', 'started_at', 'ended_at']
  const columns = await db.query("SELECT name FROM pragma_table_info('ride')")
  const copied = columns.map(({ name }) => String(name)).filter((name) => !own.includes(name))
  const copy = `INSERT INTO ride (${[...own, ...copied]}) SELECT ?, ?, ?, ${copied} FROM ride WHERE id = ?`
  for (let start = first + models.length; start < count; start += ridesAtOnce) {
    await db.transaction(async (handle) => {
      for (let index = start; index < Math.min(start + ridesAtOnce, count); index += 1) {
        const at = startOf(index)
        const times = [instantOf(at), instantOf(at + rideSeconds * 1000)]
        await handle.execute(copy, [newId('ride', at), ...times, models[index % models.length]!.id])
      }
    })
  }
}
