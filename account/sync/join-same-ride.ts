import type { EntityId } from '#core/base/ids.ts'
import { PowerSpikes } from '#core/contract/records/ride-records.ts'
import type { PushChange, SyncChange } from '#core/contract/records/sync-records.ts'
import { readJson } from '../database/columns.ts'
import type { SqlAccess, SqlRow } from '../database/sql-access.ts'
import { deleteRideRaw } from '../rides/ride-attachments.ts'
import { putServerRide } from './ride-row.ts'
import { touchedColumns, touchesToKeep, touchRide } from './ride-touches.ts'
import { asOwnChange } from './sync-state.ts'

// A ride from outside has one id on all of the rider's computers, each of which may have brought it in and sent it
// before it heard of the others.

const spikeColumns = ['power_spikes', 'max_power_watts', 'power_curve', 'weighted_curve'] as const

/**
 * Another computer was the first to send a ride that was never sent from here: the server's holds from now on, with
 * what the rider did to the one here. False when the change is to be taken as any other. Only while the rider's own
 * changes are not queued.
 */
export async function joinSameRide(handle: SqlAccess, change: SyncChange): Promise<boolean> {
  if (change.entity !== 'ride') return false
  const { id } = change
  const unsent = 'source IS NOT NULL AND samples_fetched = 1 AND samples_on_server = 0'
  const ours = await readTouches(handle, id, unsent)
  if (change.op === 'delete') {
    // its file may be on this computer too, and come in later
    await handle.execute('INSERT INTO deleted_ride (id) VALUES (?) ON CONFLICT DO NOTHING', [id])
    if (!ours || String(ours.updated_at) <= change.updatedAt) return false
    // what the rider changed after that goes up once more, if it was just sent
    await asOwnChange(handle, () => handle.execute('UPDATE ride SET id = id WHERE id = ?', [id]))
    return true
  }
  if (!ours) return false
  await putServerRide(handle, change.row)
  await deleteRideRaw(handle, id)
  await handle.execute("DELETE FROM sync_outbox WHERE entity = 'ride' AND row_id = ?", [id])
  const theirs = await readTouches(handle, id)
  const kept = theirs && { ...touchesToKeep(ours, theirs), ...spikesToKeep(ours, theirs) }
  if (kept) await asOwnChange(handle, () => touchRide(handle, id, kept, String(ours.updated_at)))
  return true
}

async function readTouches(db: SqlAccess, id: EntityId, where = 'TRUE'): Promise<SqlRow | undefined> {
  const columns = `${touchedColumns}, ${spikeColumns.join(', ')}`
  return (await db.query(`SELECT ${columns} FROM ride WHERE id = ? AND ${where}`, [id]))[0]
}

/** The rider may have told one computer alone that the power was real. */
function spikesToKeep(ours: SqlRow, theirs: SqlRow): SqlRow {
  const isRestored = (row: SqlRow) => readJson(PowerSpikes, row.power_spikes)?.restored === true
  if (!isRestored(ours) || isRestored(theirs)) return {}
  return Object.fromEntries(spikeColumns.map((column) => [column, ours[column] ?? null]))
}

/**
 * A ride from outside as it goes up for the first time: as old as it can be, so that it never takes the place of what
 * another computer has sent of it. One that was deleted elsewhere and then changed here goes up as what it is, later.
 */
export async function datedAsNew(db: SqlAccess, change: PushChange): Promise<PushChange> {
  if (change.entity !== 'ride' || change.op === 'delete') return change
  const { source, samples, endedAt } = change.row
  if (!source || !samples) return change
  const deleted = await db.query('SELECT 1 FROM deleted_ride WHERE id = ?', [change.id])
  if (deleted.length > 0) return change
  return { ...change, updatedAt: endedAt, row: { ...change.row, updatedAt: endedAt } }
}
