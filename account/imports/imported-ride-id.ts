import type { EntityId } from '#core/base/ids.ts'
import type { RideSource } from '#core/contract/records/ride-records.ts'
import { countedId } from '../database/counted-id.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import { sha256Hex } from '../library/content-hash.ts'
import { getSyncState, syncStateKeys } from '../sync/sync-state.ts'

interface ImportedFile {
  readonly source: RideSource
  /** The ride's id there. */
  readonly sourceId?: string | undefined
  readonly bytes: Uint8Array
  readonly startedAt: number
}

/** They give the file as the rider's device wrote it. A site may write it anew for each download. */
export const givesOriginals: ReadonlySet<RideSource> = new Set(['file', 'strava'])

interface ImportedRideId {
  readonly id: EntityId
  /** The rider has deleted the ride before, on whichever computer. */
  readonly wasDeleted: boolean
}

/** The id that each of the rider's computers gives to this ride, so that the server has it once. */
export async function importedRideId(db: SqlAccess, file: ImportedFile): Promise<ImportedRideId> {
  const { source, sourceId, bytes, startedAt } = file
  const ride =
    sourceId === undefined || givesOriginals.has(source) ? sha256Hex(bytes) : `${source}|${sourceId}`
  // riders who rode together may have brought in the same file
  const rider = await getSyncState(db, syncStateKeys.userId)
  let wasDeleted = false
  const id = await countedId('ride', `${rider}|${ride}`, startedAt, async (candidate) => {
    const deleted = await db.query('SELECT 1 FROM deleted_ride WHERE id = ?', [candidate])
    wasDeleted ||= deleted.length > 0
    return deleted.length > 0
  })
  return { id, wasDeleted }
}
