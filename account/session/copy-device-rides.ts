import { giveWay } from '../database/give-way.ts'
import { migrate } from '../database/migrate.ts'
import type { SqlAccess } from '../database/sql-access.ts'

/** Rides go in groups of this size, so that other writers get their turn and no journal grows large. */
const ridesAtOnce = 50

/** Copies the rides that an account does not have yet, with the ride in progress when it has none. */
export async function copyDeviceRides(from: SqlAccess, to: SqlAccess): Promise<number> {
  await migrate(from)
  const rides = await copyMissingRows(from, to, 'ride')
  await copyMissingRows(from, to, 'ride_rr')
  await copyMissingRows(from, to, 'ride_raw')
  await copyCheckpoint(from, to)
  return rides
}

async function copyMissingRows(from: SqlAccess, to: SqlAccess, table: string): Promise<number> {
  const present = new Set((await to.query(`SELECT id FROM ${table}`)).map(({ id }) => id))
  const missing = (await from.query(`SELECT id FROM ${table}`)).filter(({ id }) => !present.has(id ?? null))
  const copyRow = await rowCopier(from, table)
  for (let start = 0; start < missing.length; start += ridesAtOnce) {
    await to.transaction(async (handle) => {
      for (const { id } of missing.slice(start, start + ridesAtOnce)) {
        await copyRow(handle, String(id))
        await giveWay()
      }
    })
  }
  return missing.length
}

async function copyCheckpoint(from: SqlAccess, to: SqlAccess): Promise<void> {
  const copyRide = await rowCopier(from, 'ride_checkpoint')
  const copySamples = await rowCopier(from, 'ride_checkpoint_samples')
  const samples = await from.query('SELECT id FROM ride_checkpoint_samples')
  await to.transaction(async (handle) => {
    const [riding] = await handle.query('SELECT id FROM ride_checkpoint')
    if (riding) return
    await handle.execute('DELETE FROM ride_checkpoint_samples')
    for (const { id } of await from.query('SELECT id FROM ride_checkpoint'))
      await copyRide(handle, String(id))
    for (const { id } of samples) await copySamples(handle, String(id))
  })
}

/** Both databases have the present schema, so that the columns of the one are those of the other. */
async function rowCopier(from: SqlAccess, table: string) {
  const columns = (await from.query(`SELECT name FROM pragma_table_info('${table}')`)).map(({ name }) =>
    String(name),
  )
  const insert = `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')}) ON CONFLICT DO NOTHING`
  return async (to: SqlAccess, id: string) => {
    const [row] = await from.query(`SELECT * FROM ${table} WHERE id = ?`, [id])
    if (row)
      await to.execute(
        insert,
        columns.map((column) => row[column] ?? null),
      )
  }
}
