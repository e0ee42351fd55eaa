import type { SqlAccess, SqlRow, SqlValue } from './sql-access.ts'
import { upsertSql } from './upsert.ts'

export interface ColumnKind {
  /** Gets no null: an empty column is an absent field. */
  read(column: SqlValue): unknown
  /** Gets nothing undefined: an absent field is an empty column. */
  write(value: unknown): SqlValue
  /** What stands in the column for an absent field; nothing unless given. */
  readonly absent?: SqlValue
}

export const plain: ColumnKind = { read: (column) => column, write: (value) => value as SqlValue }
export const flag: ColumnKind = { read: (column) => column === 1, write: (value) => (value ? 1 : 0) }
export const json: ColumnKind = { read: (column) => JSON.parse(String(column)), write: JSON.stringify }

interface RecordTable<T> {
  /** The columns for a SELECT, in order. */
  readonly columns: string
  /** Fails for a row whose JSON is damaged. */
  fromRow(row: SqlRow): T
  get(db: SqlAccess, id: string): Promise<T | undefined>
  /** Every row that the rest of the statement finds, in its order. */
  select(db: SqlAccess, rest: string, params?: readonly SqlValue[]): Promise<T[]>
  /** Inserts the record, or updates the row of its id and leaves when it was created. */
  put(db: SqlAccess, record: T, others?: SqlRow): Promise<void>
  /** Like `put`, but takes the place of any row that stands in the way. */
  replace(db: SqlAccess, record: T): Promise<void>
}

/** A table that holds one record a row, each field in the column of its name. Other columns are only written. */
export function recordTable<T extends { readonly id: string }>(
  table: string,
  fields: { readonly [Field in keyof Required<T>]: ColumnKind },
  others: readonly string[] = [],
): RecordTable<T> {
  const kinds = Object.entries<ColumnKind>(fields).map(([field, kind]) => ({
    field: field as keyof T & string,
    column: field.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`),
    kind,
  }))
  const names = kinds.map(({ column }) => column)
  const columns = names.join(', ')
  const putSql = upsertSql(table, [...names, ...others], { kept: ['created_at'] })
  const replaceSql = `INSERT OR REPLACE INTO ${table} (${columns}) VALUES (${names.map(() => '?').join(', ')})`

  const rowOf = (record: T) =>
    kinds.map(({ field, kind }) =>
      record[field] === undefined ? (kind.absent ?? null) : kind.write(record[field]),
    )
  const fromRow = (row: SqlRow) => {
    const record: Partial<Record<string, unknown>> = {}
    for (const { field, column, kind } of kinds) {
      const stored = row[column] ?? null
      const value = stored === null ? undefined : kind.read(stored)
      if (value !== undefined) record[field] = value
    }
    // the columns hold what `put` wrote into them
    return record as T
  }
  const select: RecordTable<T>['select'] = async (db, rest, params) =>
    (await db.query(`SELECT ${columns} FROM ${table} ${rest}`, params)).map(fromRow)

  return {
    columns,
    fromRow,
    select,
    get: async (db, id) => (await select(db, 'WHERE id = ?', [id]))[0],
    put: (db, record, values = {}) =>
      db.execute(putSql, [...rowOf(record), ...others.map((column) => values[column] ?? null)]),
    replace: (db, record) => db.execute(replaceSql, rowOf(record)),
  }
}
