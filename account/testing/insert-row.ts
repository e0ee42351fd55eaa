import type { SqlAccess, SqlValue } from '../database/sql-access.ts'

/** Inserts a row of which only some columns matter; the others get what their type allows. */
export async function insertRow(
  db: SqlAccess,
  table: string,
  values: Readonly<Record<string, SqlValue>>,
): Promise<void> {
  const columns = await db.query(
    `SELECT name, type FROM pragma_table_info(?) WHERE "notnull" AND dflt_value IS NULL`,
    [table],
  )
  const row: Record<string, SqlValue> = {}
  for (const { name, type } of columns) row[String(name)] = type === 'TEXT' ? '' : 0
  Object.assign(row, values)
  const names = Object.keys(row)
  await db.execute(
    `INSERT INTO ${table} (${names.join(', ')}) VALUES (${names.map(() => '?').join(', ')})`,
    Object.values(row),
  )
}
