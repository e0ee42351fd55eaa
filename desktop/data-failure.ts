import { NewerDatabaseError } from '#account/database/migrate.ts'
import { errorMessageOf } from '#core/base/errors.ts'

const notWritable = (folder: string) =>
  `Ormelo can't write to its folder ${folder}. Check that the folder is yours and not write-protected, then start again.`
const full = () => 'The disk is full. Free some space, then start again.'
const damaged = (folder: string) =>
  `The file that holds your rides is damaged. Close Ormelo and put a copy of ${folder} in its place, from a backup of this computer.`

/** What the system and the database say, by the beginning of their codes. */
const reasons: readonly (readonly [code: string, reason: (folder: string) => string])[] = [
  ['ENOSPC', full],
  ['SQLITE_FULL', full],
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
export function dataFailureReason(error: unknown, folder: string): string | undefined {
  if (error instanceof NewerDatabaseError) {
    return 'A newer version of Ormelo has kept it. Update Ormelo, then start again.'
  }
  if (!(error instanceof Error)) return undefined
  const code = 'code' in error && typeof error.code === 'string' ? error.code : ''
  const reason = reasons.find(([beginning]) => code.startsWith(beginning))?.[1]
  return reason?.(folder) ?? dataFailureReason(error.cause, folder)
}

/** What to tell a rider whose Ormelo did not start. */
export function startFailureText(error: unknown, folder: string): string {
  const message = errorMessageOf(error)
  const reason = dataFailureReason(error, folder)
  // the system's own words say nothing to a rider who is told the reason
  const isSentence = error instanceof Error && !('code' in error)
  if (!reason) return message
  return isSentence && !message.includes(reason) ? `${message} ${reason}` : isSentence ? message : reason
}
