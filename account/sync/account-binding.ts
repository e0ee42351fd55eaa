import { type EntityId, isEntityId } from '#core/base/ids.ts'
import { sqlNowIso } from '../database/outbox-triggers.ts'
import type { SqlAccess, TransactionHandle } from '../database/sql-access.ts'
import { type AccountTable, accountTables } from './account-tables.ts'
import { getSyncState, setSyncState, syncStateKeys, withApplyingFlag } from './sync-state.ts'

/**
 * Makes the database that of this account, a user's or a device account's, whenever its data is opened.
 * Data passes between a device account and a user with all that it holds; data of another user is wiped.
 */
export async function attachSyncUser(db: SqlAccess, accountId: EntityId): Promise<void> {
  const bound = await getSyncState(db, syncStateKeys.userId)
  if (bound === accountId) return
  // a device account finds a user's binding when its hand-over to that user failed
  const isHandedOver = bound !== undefined && [bound, accountId].some((id) => isEntityId('deviceAccount', id))
  if (bound !== undefined && !isHandedOver) await wipeSyncedData(db)
  await db.transaction(async (handle) => {
    if (bound !== undefined && isHandedOver) {
      await handle.execute('UPDATE workout SET owner_id = ? WHERE owner_id = ?', [accountId, bound])
      await handle.execute("DELETE FROM sync_outbox WHERE entity = 'athlete' AND row_id = ?", [bound])
      // what came in for the other account says nothing of this one’s
      await handle.execute(`DELETE FROM sync_state WHERE ${accountTables.sync_state.own}`)
    }
    await setSyncState(handle, syncStateKeys.userId, accountId)
    await enqueueAllRows(handle, accountId)
  })
}

/** Queues what may have been written before the database belonged to anyone. What waits already goes on waiting. */
async function enqueueAllRows(db: TransactionHandle, accountId: EntityId): Promise<void> {
  const enqueue = (entity: string, ids: string, params: readonly string[] = []) =>
    db.execute(
      `INSERT INTO sync_outbox (id, entity, row_id, op, queued_at, created_at, updated_at)
       SELECT 'ob_' || hex(randomblob(10)), '${entity}', id, 'upsert', ${sqlNowIso}, ${sqlNowIso}, ${sqlNowIso}
       FROM (${ids}) WHERE true
       ON CONFLICT (entity, row_id) DO UPDATE SET
         op = excluded.op, queued_at = excluded.queued_at, updated_at = excluded.updated_at`,
      params,
    )
  for (const [table, { queued }] of Object.entries<AccountTable>(accountTables)) {
    if (queued) await enqueue(table, `SELECT id FROM ${table} WHERE ${queued}`)
  }
  await enqueue(
    'athlete',
    "SELECT ? AS id WHERE EXISTS (SELECT 1 FROM settings WHERE key GLOB 'athlete.*')",
    [accountId],
  )
}

/** Removes all that belongs to a rider. The catalog, the devices and the other settings stay. */
function wipeSyncedData(db: SqlAccess): Promise<void> {
  return withApplyingFlag(db, async (handle) => {
    for (const [table, { own = 'TRUE' }] of Object.entries<AccountTable>(accountTables)) {
      await handle.execute(`DELETE FROM ${table} WHERE ${own}`)
    }
  })
}
