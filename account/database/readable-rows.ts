import type { SqlRow } from './sql-access.ts'

export type OnUnreadable = (id: string, error: unknown) => void

/** Where nobody else is told. */
export function warnUnreadable(what: string): OnUnreadable {
  return (id, error) => console.warn(`[database] skipping an unreadable ${what} row`, id, error)
}

/** Reads rows one by one: a damaged one is reported and passed over, and the others are there all the same. */
export function readableRows(onUnreadable: OnUnreadable) {
  return <T>(rows: readonly SqlRow[], read: (row: SqlRow) => T): T[] => {
    const records: T[] = []
    for (const row of rows) {
      try {
        records.push(read(row))
      } catch (error) {
        onUnreadable(String(row.id), error)
      }
    }
    return records
  }
}

/** SQLite met a place in the file that holds no sense any more. */
export function isDamagedFile(error: unknown): boolean {
  return error instanceof Error && 'code' in error && String(error.code).startsWith('SQLITE_CORRUPT')
}
