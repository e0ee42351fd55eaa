const codes = /^SQLITE_(BUSY|LOCKED|FULL|IOERR|READONLY|CANTOPEN|NOMEM|CORRUPT|NOTADB)/

/** The disk or another program stood in the way, whatever was asked of the database. */
export function isDatabaseFailure(error: unknown): boolean {
  return error instanceof Error && 'code' in error && codes.test(String(error.code))
}

/** In place of the database's own words, where nothing more is known. */
export const databaseFailureText = 'Ormelo could not read or write your data. Try again.'
