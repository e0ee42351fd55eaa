import type { EntityId } from '#core/base/ids.ts'
import type { ApiClient } from '#core/contract/client/api-client.ts'
import type { SkippedChange, SyncChange } from '#core/contract/records/sync-records.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import type { Log } from '../log.ts'
import { keepAccountsOwn } from '../session/lend-device-data.ts'
import { joinSameRide } from './join-same-ride.ts'
import type { SyncRows } from './sync-rows.ts'
import { deleteSyncState, getSyncState, setSyncState, syncStateKeys, withApplyingFlag } from './sync-state.ts'

interface PullOptions {
  readonly db: SqlAccess
  readonly api: Pick<ApiClient, 'sync.pull'>
  readonly rows: SyncRows
  /** Of the application: what one version can't read may be plain to the next. */
  readonly version: string
  /** Small pages leave the process to a ride, and get through a slow line. */
  asksLittle(): boolean
  /** Gets the entities of which rows were written, page by page. */
  readonly written: Set<string>
  /** Gets the rides that were deleted elsewhere, also when the pull is cut short. */
  readonly deletedRides: Set<EntityId>
  /** Gets the rides that this computer had not heard of. */
  readonly newRides: Set<EntityId>
  readonly log: Log
}

const pageSize = 200
const smallPageSize = 25

/** Fetches every change made elsewhere since the last time. A page is written whole or not at all. */
export async function pullChanges(options: PullOptions): Promise<void> {
  const { db, api, rows, version, asksLittle, written, deletedRides, newRides, log } = options
  await startOverAfterUpdate(db, version)

  const write = async (handle: SqlAccess, change: SyncChange): Promise<void> => {
    if (await joinSameRide(handle, change)) {
      written.add(change.entity)
      return
    }
    const known = await rows.updatedAt(handle, change.entity, change.id)
    const isNewer = known === undefined || known < change.updatedAt
    if (!isNewer && change.entity === 'ride' && change.op === 'upsert') {
      // it was sent from here, though the answer may have been lost
      await handle.execute('UPDATE ride SET samples_on_server = 1 WHERE id = ? AND samples_on_server = 0', [
        change.id,
      ])
    }
    if (!isNewer) return
    await rows.apply(handle, change)
    written.add(change.entity)
    if (change.entity !== 'ride') return
    if (change.op === 'delete') deletedRides.add(change.id)
    else if (known === undefined) newRides.add(change.id)
  }

  for (let since = (await getSyncState(db, syncStateKeys.riderCursor)) ?? '0', more = true; more; ) {
    const limit = asksLittle() ? smallPageSize : pageSize
    const page = await api['sync.pull']({ query: { since, limit } })
    logSkipped(page.skipped, log)
    await withApplyingFlag(db, async (handle) => {
      let isWhole = !page.skipped
      for (const change of page.changes) {
        if (!(await unlessRefused(handle, (inner) => write(inner, change), change, log))) isWhole = false
      }
      await keepAccountsOwn(handle, page.changes)
      if (!isWhole) await setSyncState(handle, syncStateKeys.skippedBy, version)
      await setSyncState(handle, syncStateKeys.riderCursor, page.next)
    })
    more = page.more && page.next !== since
    since = page.next
  }
}

export function logSkipped(skipped: readonly SkippedChange[] = [], log: Log): void {
  for (const { entity, id, reason } of skipped) {
    log(`sync: skipped ${entity} ${id}: this version cannot read it`, reason)
  }
}

/** A row that the database has no place for costs no other: it is passed over, and answers false. */
export async function unlessRefused(
  db: SqlAccess,
  write: (handle: SqlAccess) => Promise<void>,
  { entity, id }: Pick<SkippedChange, 'entity' | 'id'>,
  log: Log,
): Promise<boolean> {
  try {
    await db.transaction(write)
    return true
  } catch (error) {
    const isRefused =
      error instanceof Error && 'code' in error && String(error.code).startsWith('SQLITE_CONSTRAINT')
    if (!isRefused) throw error
    log(`sync: skipped ${entity} ${id}: the database does not take it`, error)
    return false
  }
}

async function startOverAfterUpdate(db: SqlAccess, version: string): Promise<void> {
  const skippedBy = await getSyncState(db, syncStateKeys.skippedBy)
  if (skippedBy === undefined || skippedBy === version) return
  await db.transaction((handle) =>
    deleteSyncState(handle, syncStateKeys.riderCursor, syncStateKeys.skippedBy),
  )
}
