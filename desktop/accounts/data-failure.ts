import { NewerDatabaseError } from '#account/database/migrate.ts'
import { errorMessageOf } from '#core/base/errors.ts'

interface Place {
  readonly folder: string
  /** What to do once the cause is gone. */
  readonly next: 'start again' | 'try again'
}

const notWritable = ({ folder, next }: Place) =>
  `Ormelo can’t write to its folder ${folder}. Check that the folder is yours and not write-protected, then ${next}.`
// also what SQLite says of a disk without any room left
const unusable = ({ folder, next }: Place) =>
  `Ormelo can’t use the disk that holds ${folder}. Check that it has free space and works, then ${next}.`
const full = ({ next }: Place) => `The disk is full. Free some space, then ${next}.`
const inUse = ({ next }: Place) => `Something else is using your data. Wait a moment, then ${next}.`
const damaged = ({ folder }: Place) =>
  `The file that holds your rides is damaged. Close Ormelo and put a copy of ${folder} in its place, from a backup of this computer.`

/** What the system and the database say, by the beginning of their codes. */
const reasons: readonly (readonly [code: string, reason: (place: Place) => string])[] = [
  ['ENOSPC', full],
  ['SQLITE_FULL', full],
  ['SQLITE_IOERR', unusable],
  ['SQLITE_BUSY', inUse],
  ['SQLITE_LOCKED', inUse],
  ['SQLITE_NOTADB', damaged],
  ['SQLITE_CORRUPT', damaged],
  ['SQLITE_READONLY', notWritable],
  ['SQLITE_CANTOPEN', notWritable],
  ['EACCES', notWritable],
  ['EPERM', notWritable],
  ['EROFS', notWritable],
  ['ENOTDIR', notWritable],
  // a file stands where the folder should be
  ['EEXIST', notWritable],
]

/** Why the rider's data can't be used and what to do about it, as far as anybody can tell. */
export function dataFailureReason(
  error: unknown,
  folder: string,
  next: Place['next'] = 'start again',
): string | undefined {
  if (error instanceof NewerDatabaseError) {
    return 'It was last used by a newer version of Ormelo. Update Ormelo, then start again.'
  }
  if (!(error instanceof Error)) return undefined
  const code = codeOf(error)
  const reason = reasons.find(([beginning]) => code.startsWith(beginning))?.[1]
  return reason?.({ folder, next }) ?? dataFailureReason(error.cause, folder, next)
}

export function codeOf(error: Error): string {
  return 'code' in error && typeof error.code === 'string' ? error.code : ''
}

/** What to tell a rider whose Ormelo did not start. */
export function startFailureText(error: unknown, folder: string): string {
  const message = errorMessageOf(error)
  const reason = dataFailureReason(error, folder)
  if (!reason) return message
  // the system's own words say nothing to a rider who is told the reason
  const isSentence = error instanceof Error && !('code' in error)
  if (!isSentence) return reason
  return message.includes(reason) ? message : `${message} ${reason}`
}
