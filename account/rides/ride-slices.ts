import { isMoment } from '../database/columns.ts'
import { giveWay } from '../database/give-way.ts'
import type { SqlAccess, SqlRow } from '../database/sql-access.ts'
import type { SqlCondition } from './ride-query.ts'

const ridesAtOnce = 500

/**
 * All rides with a date, oldest first, a slice at a time, so that years of riding never hold the process up. Columns that
 * the index `ride_numbers` holds cost a fraction of the others, which lie behind each ride's samples.
 */
export async function* rideSlices(
  db: SqlAccess,
  columns: string,
  { where, params }: SqlCondition = { where: 'TRUE', params: [] },
): AsyncGenerator<readonly SqlRow[]> {
  let after: readonly string[] = ['', '']
  for (;;) {
    const rows = await db.query(
      `SELECT started_at, id, ${columns} FROM ride WHERE (started_at, id) > (?, ?) AND ${where}
       ORDER BY started_at, id LIMIT ${ridesAtOnce}`,
      [...after, ...params],
    )
    yield rows.filter((row) => isMoment(row.started_at))
    const last = rows.at(-1)
    if (!last || rows.length < ridesAtOnce) return
    after = [String(last.started_at), String(last.id)]
    await giveWay()
  }
}
