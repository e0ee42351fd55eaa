import type { EntityId } from '#core/base/ids.ts'
import { parsedJson } from '#core/base/unknown-values.ts'
import type { SyncChange } from '#core/contract/records/sync-records.ts'
import { athleteSettings } from '#core/contract/settings/app-settings.ts'
import { giveWay } from '../database/give-way.ts'
import type { SqlAccess, TransactionHandle } from '../database/sql-access.ts'
import { upsertSql } from '../database/upsert.ts'
import { tablesThat } from '../sync/account-tables.ts'
import { neverSet } from '../sync/athlete-row.ts'
import { changedAt } from '../sync/outbox.ts'
import {
  asOwnChange,
  deleteSyncState,
  getSyncState,
  setSyncState,
  syncStateKeys,
  withApplyingFlag,
} from '../sync/sync-state.ts'
import { addRow } from './copy-rows.ts'

// An account that was never here is empty until its first pull, which a line that is cut may put off for days. Until
// then the rider goes on with all that they had without it. None of that is sent: the account may have its own.

export async function lendDeviceData(from: SqlAccess, to: SqlAccess): Promise<void> {
  if ((await getSyncState(to, syncStateKeys.lastSyncedAt)) !== undefined) return
  await withApplyingFlag(to, async (handle) => {
    await lendLibrary(from, handle)
    await lendSettings(from, handle)
    await lendRows(from, handle)
  })
}

/** Lends what is newer than here. Tells the ids of all that is lent now. Only while the rider's changes are not queued. */
export async function lendRows(from: SqlAccess, to: TransactionHandle): Promise<Set<EntityId>> {
  const lent = new Set(await lentRows(to))
  for (const table of tablesThat('lent')) {
    for (const row of await from.query(`SELECT * FROM ${table}`)) {
      const id = String(row.id)
      const known = await changedAt(to, table, id)
      // one that was lent before may have been changed since, or deleted
      if (known === undefined ? lent.has(id) : known >= String(row.updated_at)) continue
      const write = () => to.execute(upsertSql(table, Object.keys(row)), Object.values(row))
      // the account may have it from a copy of the same data: then this is a change like any other
      if (known !== undefined && !lent.has(id)) await asOwnChange(to, write)
      else {
        await write()
        lent.add(id)
      }
    }
  }
  await setSyncState(to, syncStateKeys.lent, JSON.stringify([...lent]))
  return lent
}

/** The ids of what was lent and not decided over yet. */
export async function lentRows(db: SqlAccess): Promise<readonly EntityId[]> {
  const ids = parsedJson((await getSyncState(db, syncStateKeys.lent)) ?? '[]')
  return Array.isArray(ids) ? ids.map(String) : []
}

/**
 * What the rider made on top of what was lent says nothing of what the account holds. It was not sent: this is decided
 * first.
 */
export async function madeSinceLent(db: SqlAccess): Promise<readonly string[]> {
  if ((await lentRows(db)).length === 0) return []
  const rows = await db.query("SELECT row_id FROM sync_outbox WHERE op = 'upsert'")
  return rows.map(({ row_id }) => String(row_id))
}

/**
 * Some of it may be the account's own: another computer brought it in, from a copy of the same data. What was changed
 * here later goes up.
 */
export async function keepAccountsOwn(
  db: TransactionHandle,
  pulled: readonly Pick<SyncChange, 'entity' | 'op' | 'id' | 'updatedAt'>[],
): Promise<void> {
  const lent = new Set(await lentRows(db))
  const own = pulled.filter(({ op, id }) => op === 'upsert' && lent.delete(id))
  if (own.length === 0) return
  await setSyncState(db, syncStateKeys.lent, JSON.stringify([...lent]))
  await asOwnChange(db, async () => {
    for (const { entity, id, updatedAt } of own)
      await db.execute(`UPDATE ${entity} SET id = id WHERE id = ? AND updated_at > ?`, [id, updatedAt])
  })
}

/** Takes back all that was lent, which the rider has left behind since. Tells of which tables rows went. */
export async function leaveLent(db: SqlAccess): Promise<readonly string[]> {
  if ((await getSyncState(db, syncStateKeys.lent)) === undefined) return []
  return withApplyingFlag(db, async (handle) => {
    await handle.execute("DELETE FROM settings WHERE key GLOB 'athlete.*' AND updated_at = ?", [neverSet])
    const [lent, made] = [await lentRows(handle), await madeSinceLent(handle)]
    return ['athlete', ...(await takeBackLent(handle, lent, made))]
  })
}

/**
 * Takes back what the account has no use for, with what the rider has made for it since, and ends the lending. Tells of
 * which tables rows went.
 */
export async function takeBackLent(
  db: SqlAccess,
  ids: readonly EntityId[],
  made: readonly EntityId[],
): Promise<readonly string[]> {
  const lent = JSON.stringify(ids)
  const added = await db.query(
    `SELECT made.value AS id FROM json_each(?) AS made WHERE made.value IN (
       SELECT id FROM scheduled_workout WHERE schedule_id IN (SELECT value FROM json_each(?))
       UNION SELECT id FROM plan_change WHERE scheduled_id IN (SELECT value FROM json_each(?))
     )`,
    [JSON.stringify(made), lent, lent],
  )
  const gone = JSON.stringify([...ids, ...added.map(({ id }) => id)])
  return withApplyingFlag(db, async (handle) => {
    const changed: string[] = []
    for (const table of tablesThat('lent')) {
      const sql = `DELETE FROM ${table} WHERE id IN (SELECT value FROM json_each(?)) RETURNING id`
      if ((await handle.query(sql, [gone])).length > 0) changed.push(table)
    }
    await handle.execute('DELETE FROM sync_outbox WHERE row_id IN (SELECT value FROM json_each(?))', [gone])
    await deleteSyncState(handle, syncStateKeys.lent)
    return changed
  })
}

/** The server's takes its place, as it does with the one that comes with the application. */
async function lendLibrary(from: SqlAccess, to: SqlAccess): Promise<void> {
  const known = 'SELECT 1 FROM plan UNION ALL SELECT 1 FROM workout WHERE owner_id IS NULL LIMIT 1'
  if ((await to.query(known)).length > 0) return
  for (const table of ['workout', ...tablesThat('library')]) {
    const where = table === 'workout' ? 'owner_id IS NULL' : 'TRUE'
    for (const [index, row] of (await from.query(`SELECT * FROM ${table} WHERE ${where}`)).entries()) {
      await addRow(to, table, row)
      if (index % 50 === 0) await giveWay()
    }
  }
}

/** As old as can be, so that whatever the account has takes their place. How far the rider has come is the account's to say. */
async function lendSettings(from: SqlAccess, to: SqlAccess): Promise<void> {
  const settings = await from.query(
    "SELECT key, value FROM settings WHERE key GLOB 'athlete.*' AND value <> 'null' AND key <> ?",
    [athleteSettings.onboarding.key],
  )
  for (const { key, value } of settings) {
    await to.execute(
      `INSERT INTO settings (key, value, updated_at) VALUES (?, ?, ?)
       ON CONFLICT (key) DO UPDATE SET value = excluded.value WHERE updated_at = excluded.updated_at`,
      [key ?? null, value ?? null, neverSet],
    )
  }
}
