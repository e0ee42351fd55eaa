// A disk that is full, a drive that was pulled out or another program at the database say nothing about a ride: it may
// come in another time, and must not count as dealt with.

const fileCodes = /^E[A-Z]+$/
const databaseCodes = /^SQLITE_(BUSY|LOCKED|FULL|IOERR|READONLY|CANTOPEN|NOMEM|CORRUPT|NOTADB)/

/** The file, or the folder it lies in, can't be read for now. */
export function isUnreadable(error: unknown): boolean {
  return fileCodes.test(codeOf(error))
}

/** What failed was the computer, and not what was to be brought in. */
export function isPassingFailure(error: unknown): boolean {
  return isUnreadable(error) || databaseCodes.test(codeOf(error))
}

function codeOf(error: unknown): string {
  return error instanceof Error && 'code' in error ? String(error.code) : ''
}
