import { databaseFailureText } from '#account/database/database-failure.ts'
import { riderMessageOf } from '#core/contract/client/api-client.ts'
import { codeOf, dataFailureReason } from './data-failure.ts'

// Apart from `data-failure.ts`, which is there before the browser starts: the server's client brings every record along.

/** What the page is told of a call that failed: never in the database's own words, nor with an answer's faults. */
export function callFailure(error: unknown, folder: string): unknown {
  if (!(error instanceof Error)) return error
  if (!/^(SQLITE_|ENOSPC)/.test(codeOf(error))) {
    const message = riderMessageOf(error)
    return message === error.message ? error : new Error(message, { cause: error })
  }
  const reason = dataFailureReason(error, folder, 'try again')
  return new Error(reason ?? databaseFailureText, { cause: error })
}
