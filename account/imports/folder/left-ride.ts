import { instantOf } from '#core/base/days.ts'
import type { Clock } from '#core/base/scheduler.ts'
import type { SqlAccess } from '../../database/sql-access.ts'
import { sleep } from '../sleep.ts'

const lookEveryMs = 5_000
/** One that can't be read any more is never asked about. */
const longestMs = 86_400_000

/**
 * A ride that was cut short is stored only when the rider goes on with it or ends it. Until then the file that a watch
 * wrote of it would pass for another ride. Resolves at once when the signal ends the wait.
 */
export async function untilNoRideIsLeft(db: SqlAccess, clock: Clock, signal: AbortSignal): Promise<void> {
  const sql = 'SELECT 1 FROM ride_checkpoint WHERE updated_at > ? AND ride_id NOT IN (SELECT id FROM ride)'
  const isLeft = async () => (await db.query(sql, [instantOf(clock.now() - longestMs)])).length > 0
  while (!signal.aborted && (await isLeft())) await sleep(clock.scheduler, lookEveryMs, signal)
}
