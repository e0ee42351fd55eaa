import type { Instant } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { sqlNowIso } from '../database/outbox-triggers.ts'
import type { SqlAccess, SqlRow } from '../database/sql-access.ts'

/** One changed row that waits to be sent; the triggers of its table wrote it. */
export interface OutboxEntry {
  readonly id: string
  readonly entity: string
  readonly rowId: EntityId
  readonly op: 'upsert' | 'delete'
  readonly attempts: number
  readonly lastError?: string
  readonly queuedAt: Instant
}

export interface Outbox {
  next(limit: number): Promise<readonly OutboxEntry[]>
  /** The entry was sent. One whose row changed meanwhile stays, for its later change. */
  settle(entry: OutboxEntry): Promise<void>
  fail(entry: OutboxEntry, message: string): Promise<void>
  /** All that wait, those that were given up included. */
  count(): Promise<number>
  /** Given up until their row changes again. */
  stuck(): Promise<readonly OutboxEntry[]>
}

const maxAttempts = 5

export function createOutbox(db: SqlAccess): Outbox {
  return {
    async next(limit) {
      const rows = await db.query(
        'SELECT * FROM sync_outbox WHERE attempts < ? ORDER BY queued_at, id LIMIT ?',
        [maxAttempts, limit],
      )
      return rows.map(entryOf)
    },
    settle: ({ id, queuedAt }) =>
      db.execute('DELETE FROM sync_outbox WHERE id = ? AND queued_at = ?', [id, queuedAt]),
    fail: ({ id, queuedAt }, message) =>
      db.execute(
        `UPDATE sync_outbox SET attempts = attempts + 1, last_error = ?, updated_at = ${sqlNowIso}
         WHERE id = ? AND queued_at = ?`,
        [message, id, queuedAt],
      ),
    async count() {
      const [row] = await db.query('SELECT COUNT(*) AS waiting FROM sync_outbox')
      return Number(row?.waiting)
    },
    async stuck() {
      const rows = await db.query('SELECT * FROM sync_outbox WHERE attempts >= ? ORDER BY queued_at, id', [
        maxAttempts,
      ])
      return rows.map(entryOf)
    },
  }
}

function entryOf(row: SqlRow): OutboxEntry {
  return {
    id: String(row.id),
    entity: String(row.entity),
    rowId: String(row.row_id),
    op: row.op === 'delete' ? 'delete' : 'upsert',
    attempts: Number(row.attempts),
    ...(row.last_error === null ? {} : { lastError: String(row.last_error) }),
    queuedAt: String(row.queued_at),
  }
}
