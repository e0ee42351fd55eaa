import { type EntityId, isEntityId } from '#core/base/ids.ts'
import type { SyncEntity } from '#core/contract/records/sync-records.ts'
import { sqlNowIso } from '../database/outbox-triggers.ts'
import type { SqlAccess, TransactionHandle } from '../database/sql-access.ts'
import { deleteSyncState, getSyncState, setSyncState, syncStateKeys, withApplyingFlag } from './sync-state.ts'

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
    await setSyncState(handle, syncStateKeys.userId, accountId)
    if (bound !== undefined && isHandedOver) {
      await handle.execute('UPDATE workout SET owner_id = ? WHERE owner_id = ?', [accountId, bound])
      await handle.execute("DELETE FROM sync_outbox WHERE entity = 'athlete' AND row_id = ?", [bound])
      await deleteSyncState(handle, ...pullKeys)
    }
    await enqueueAllRows(handle, accountId)
  })
}

interface SyncedRows {
  /** The rider's rows, where the table holds others too. */
  readonly own?: string
  /** Those that may be older than the first binding. */
  readonly queued?: string
}

/** Each synced entity has the table of its name; the rider's settings alone stand among others. */
const syncedTables: { readonly [Entity in Exclude<SyncEntity, 'athlete'>]: SyncedRows } = {
  ride: { queued: 'samples_fetched = 1' },
  workout: { own: 'owner_id IS NOT NULL', queued: 'owner_id IS NOT NULL' },
  plan_schedule: { queued: 'TRUE' },
  scheduled_workout: { queued: 'TRUE' },
  calendar_break: { queued: 'TRUE' },
  week_slot: {},
  rule_event: {},
  anchor: {},
  goal: {},
  wellness_correction: {},
  plan_change: {},
  standing_yes: {},
  model_fit: {},
  ride_export: {},
  wellness_day: {},
  behaviour_estimate: {},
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
  for (const [table, { queued }] of Object.entries(syncedTables)) {
    if (queued) await enqueue(table, `SELECT id FROM ${table} WHERE ${queued}`)
  }
  await enqueue(
    'athlete',
    "SELECT ? AS id WHERE EXISTS (SELECT 1 FROM settings WHERE key GLOB 'athlete.*')",
    [accountId],
  )
}

/** How far the account's changes have come in from the server. */
const pullKeys = [
  syncStateKeys.riderCursor,
  syncStateKeys.lastSyncedAt,
  syncStateKeys.skippedBy,
  syncStateKeys.athlete,
  syncStateKeys.lent,
  syncStateKeys.brought,
]

/** What else there is of a rider. The rides leave their traces here as they go. */
const localTables = [
  'ride_rr',
  'ride_raw',
  'deleted_ride',
  'deleted_ride_source',
  'ride_checkpoint',
  'ride_checkpoint_samples',
  'sync_outbox',
]

/** Removes all that belongs to a rider. The catalog, the devices and the other settings stay. */
function wipeSyncedData(db: SqlAccess): Promise<void> {
  return withApplyingFlag(db, async (handle) => {
    for (const [table, { own = 'TRUE' }] of Object.entries(syncedTables)) {
      await handle.execute(`DELETE FROM ${table} WHERE ${own}`)
    }
    for (const table of localTables) await handle.execute(`DELETE FROM ${table}`)
    await handle.execute("DELETE FROM settings WHERE key GLOB 'athlete.*'")
    await deleteSyncState(handle, syncStateKeys.userId, ...pullKeys)
  })
}
