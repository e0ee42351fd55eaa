import { type Kind, readAs } from '#core/contract/records/fields.ts'
import { isMoment, numberOf, readColumn, readJson, textOf } from './columns.ts'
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
/** A number that is always there: damage reads as no number, never as a text. */
export const amount: ColumnKind = { ...plain, read: Number }
/** A moment that the row is nothing without. */
export const moment: ColumnKind = {
  ...plain,
  read(column) {
    if (!isMoment(column)) throw new Error(`${column} is not a moment`)
    return column
  },
}
/** What a row is nothing without: anything else fails with that fault. */
export const required = (kind: Kind, faultOf: (column: SqlValue) => string): ColumnKind => ({
  ...plain,
  read(column) {
    if (readAs(kind, column) === undefined) throw new Error(faultOf(column))
    return column
  },
})
export const flag: ColumnKind = { read: (column) => column === 1, write: (value) => (value ? 1 : 0) }
export const json: ColumnKind = { read: (column) => JSON.parse(String(column)), write: JSON.stringify }

// What a row can do without: nothing is read from a column that is damaged or holds what this version does not know.
export const text: ColumnKind = { ...plain, read: textOf }
export const number: ColumnKind = { ...plain, read: numberOf }
export const known = (kind: Kind): ColumnKind => ({ ...plain, read: (column) => readAs(kind, column) })
export const knownJson = (kind: Kind): ColumnKind => ({
  ...json,
  read: (column) => readJson(kind, column),
})
export const readableJson = (read: (value: unknown) => unknown): ColumnKind => ({
  ...json,
  read: (column) => readColumn(column, read),
})

/** How each field of a record is kept, so that none can be forgotten. */
export type ColumnKinds<T> = { readonly [Field in keyof Required<T>]: ColumnKind }

/** Records that lie in the columns of their fields' names. */
interface RecordColumns<T> {
  readonly names: readonly string[]
  /** Fails for a row whose JSON is damaged. */
  fromRow(row: SqlRow): T
  /** The columns in the order of their names. */
  rowOf(record: { readonly [Field in keyof T]: T[Field] | undefined }): SqlRow
}

export function recordColumns<T>(fields: ColumnKinds<T>): RecordColumns<T> {
  const kinds = Object.entries<ColumnKind>(fields).map(([field, kind]) => ({
    field: field as keyof T & string,
    column: columnOf(field),
    kind,
  }))
  return {
    names: kinds.map(({ column }) => column),
    fromRow(row) {
      const record: Partial<Record<string, unknown>> = {}
      for (const { field, column, kind } of kinds) {
        const stored = row[column] ?? null
        const value = stored === null ? undefined : kind.read(stored)
        if (value !== undefined) record[field] = value
      }
      // the columns hold what `rowOf` gave for them
      return record as T
    },
    rowOf(record) {
      const row: Record<string, SqlValue> = {}
      for (const { field, column, kind } of kinds) {
        const value = record[field]
        row[column] = value === undefined ? (kind.absent ?? null) : kind.write(value)
      }
      return row
    },
  }
}

export function columnOf(field: string): string {
  return field.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)
}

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
  fields: ColumnKinds<T>,
  others: readonly string[] = [],
): RecordTable<T> {
  const { names, fromRow, rowOf } = recordColumns<T>(fields)
  const columns = names.join(', ')
  const putSql = upsertSql(table, [...names, ...others], { kept: ['created_at'] })
  const replaceSql = `INSERT OR REPLACE INTO ${table} (${columns}) VALUES (${names.map(() => '?').join(', ')})`

  const select: RecordTable<T>['select'] = async (db, rest, params) =>
    (await db.query(`SELECT ${columns} FROM ${table} ${rest}`, params)).map(fromRow)

  return {
    columns,
    fromRow,
    select,
    get: async (db, id) => (await select(db, 'WHERE id = ?', [id]))[0],
    put: (db, record, values = {}) =>
      db.execute(putSql, [
        ...Object.values(rowOf(record)),
        ...others.map((column) => values[column] ?? null),
      ]),
    replace: (db, record) => db.execute(replaceSql, Object.values(rowOf(record))),
  }
}
