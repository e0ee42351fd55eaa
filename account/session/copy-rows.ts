import type { SqlAccess, SqlRow } from '../database/sql-access.ts'

/** Writes a row of another account's database, unless its like is there. Both have the present schema. */
export async function addRow(to: SqlAccess, table: string, row: SqlRow): Promise<void> {
  const columns = Object.keys(row)
  await to.execute(
    `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')}) ON CONFLICT DO NOTHING`,
    Object.values(row),
  )
}

/** Own workouts that the account has under another id, since the same file was brought in on two computers. */
export async function ownWorkoutTwins(
  from: SqlAccess,
  to: SqlAccess,
): Promise<readonly { readonly id: string; readonly twin: string }[]> {
  const twins: { id: string; twin: string }[] = []
  for (const row of await from.query(
    'SELECT id, source, source_key FROM workout WHERE owner_id IS NOT NULL',
  )) {
    const id = String(row.id)
    const [twin] = await to.query('SELECT id FROM workout WHERE source = ? AND source_key = ? AND id <> ?', [
      String(row.source),
      String(row.source_key),
      id,
    ])
    if (twin) twins.push({ id, twin: String(twin.id) })
  }
  return twins
}
