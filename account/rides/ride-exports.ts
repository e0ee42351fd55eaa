import type { EntityId } from '#core/base/ids.ts'
import type { RideExport } from '#core/contract/records/integration-records.ts'
import { plain, recordTable } from '../database/record-table.ts'
import type { SqlAccess } from '../database/sql-access.ts'

/** Where a ride was sent to. Only the server's changes write it. */
interface RideExportReader {
  forRide(rideId: EntityId): Promise<readonly RideExport[]>
}

const rideExports = recordTable<RideExport>('ride_export', {
  id: plain,
  rideId: plain,
  provider: plain,
  status: plain,
  providerActivityId: plain,
  lastError: plain,
  attempts: plain,
  createdAt: plain,
  updatedAt: plain,
})

/** A ride has one row for each service: one that comes again under another id takes its place. */
export const putRideExport = rideExports.replace

export function createRideExportReader(db: SqlAccess): RideExportReader {
  return { forRide: (rideId) => rideExports.select(db, 'WHERE ride_id = ? ORDER BY provider', [rideId]) }
}
