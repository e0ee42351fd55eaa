import Database from 'better-sqlite3'

/** The answer to one question about a database of another program. Whole numbers come with all their 64 bits. */
export function readForeignDatabase(path: string, sql: string): readonly Readonly<Record<string, unknown>>[] {
  const database = new Database(path, { readonly: true, fileMustExist: true })
  try {
    return database.prepare<[], Readonly<Record<string, unknown>>>(sql).safeIntegers().all()
  } finally {
    database.close()
  }
}
