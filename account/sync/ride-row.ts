import type { EntityId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import { isSameData } from '#core/base/same-data.ts'
import type { RideToPush, RideWithCurves } from '#core/contract/records/ride-records.ts'
import { readColumn } from '../database/columns.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import { upsertSql } from '../database/upsert.ts'
import { readRideRaw, readRideRr } from '../rides/ride-attachments.ts'
import {
  keptFromServer,
  rideCurveColumns,
  rideFromRow,
  rideListColumns,
  rowOfRide,
} from '../rides/ride-rows.ts'

const areSamplesUnsent = 'samples_fetched = 1 AND samples_on_server = 0'

/** The ride as it goes up: with its samples and heartbeats until the server has them. */
export async function readRideToPush(db: SqlAccess, id: EntityId): Promise<RideToPush | undefined> {
  const [row] = await db.query(
    `SELECT ${rideListColumns}, ${rideCurveColumns}, ${areSamplesUnsent} AS is_unsent,
       CASE WHEN ${areSamplesUnsent} THEN samples ELSE '[]' END AS samples
     FROM ride WHERE id = ?`,
    [id],
  )
  if (!row) return undefined
  const { samples, ...ride } = rideFromRow(row)
  const raw = await readRideRaw(db, id)
  if (row.is_unsent !== 1) return present({ ...ride, raw })
  return present({ ...ride, samples, rr: await readRideRr(db, id), raw })
}

/** A ride of the server comes without its samples. Those that are here stay for as long as they are the same. */
export async function putServerRide(db: SqlAccess, ride: RideWithCurves): Promise<void> {
  const [stored] = await db.query('SELECT estimate FROM ride WHERE id = ?', [ride.id])
  const estimate = readColumn(stored?.estimate, (value) => value)
  const keepsSamples = stored !== undefined && isSameData(estimate, ride.metrics.estimate)
  const { heart: _, ...row } = rowOfRide({ ...ride, samples: [] })
  const columns = { ...row, samples_fetched: 0, samples_on_server: 1 }
  const kept = [
    'created_at',
    ...(keepsSamples ? ['samples', 'samples_fetched'] : []),
    ...(ride.shape ? [] : ['shape_seconds']),
  ]
  await db.execute(
    upsertSql('ride', Object.keys(columns), { kept, keptWhenAbsent: keptFromServer }),
    Object.values(columns),
  )
}
