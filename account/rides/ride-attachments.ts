import { promisify } from 'node:util'
import { gunzip, gzip } from 'node:zlib'
import { readAs } from '#core/contract/records/fields.ts'
import { rideLimits } from '#core/contract/records/limits.ts'
import { RideRaw, RideRr, type RideWithSamples } from '#core/contract/records/ride-records.ts'
import { readColumn } from '../database/columns.ts'
import { plain, readableJson, recordColumns } from '../database/record-table.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import { upsertSql } from '../database/upsert.ts'

// What a ride carries beside its own row. Both go with the ride when it is deleted.

const rideRr = recordColumns<RideRr>({
  id: plain,
  verdict: plain,
  settledSeconds: plain,
  intervals: readableJson((intervals) => intervals),
})
const putRrSql = upsertSql('ride_rr', [...rideRr.names, 'ride_id', 'created_at', 'updated_at'], {
  on: ['ride_id'],
  kept: ['id', 'created_at'],
})

const rideRaw = recordColumns<PackedRideRaw>({ id: plain, format: plain, fileName: plain, messages: plain })
const putRawSql = upsertSql('ride_raw', [...rideRaw.names, 'ride_id', 'created_at'], {
  on: ['ride_id'],
  kept: ['id', 'created_at'],
})

export async function readRideRr(db: SqlAccess, rideId: string): Promise<RideRr | undefined> {
  const [row] = await db.query(`SELECT ${rideRr.names.join(', ')} FROM ride_rr WHERE ride_id = ?`, [rideId])
  return row && readAs(RideRr, rideRr.fromRow(row))
}

export async function putRideRr(
  db: SqlAccess,
  { id, createdAt, updatedAt }: Pick<RideWithSamples, 'id' | 'createdAt' | 'updatedAt'>,
  rr: RideRr,
): Promise<void> {
  await db.execute(putRrSql, [...Object.values(rideRr.rowOf(rr)), id, createdAt, updatedAt])
}

/** The messages of the file that a ride was read from. */
export async function readRideRaw(db: SqlAccess, rideId: string): Promise<RideRaw | undefined> {
  const [row] = await db.query(`SELECT ${rideRaw.names.join(', ')} FROM ride_raw WHERE ride_id = ?`, [rideId])
  if (!row) return undefined
  const { messages, ...raw } = rideRaw.fromRow(row)
  return readAs(RideRaw, { ...raw, messages: readColumn(await unpacked(messages), (value) => value) })
}

/**
 * The messages as they are stored: they shrink to a seventh, and an hour's ride has a megabyte of them. Nothing when
 * there are too many to be kept.
 */
export async function packRideRaw({ messages, ...raw }: RideRaw): Promise<PackedRideRaw | undefined> {
  const text = JSON.stringify(messages)
  if (text.length > rideLimits.rawChars) return undefined
  const packed = await promisify(gzip)(text)
  return { ...raw, messages: packed.toString('base64') }
}

type PackedRideRaw = Omit<RideRaw, 'messages'> & { readonly messages: string }

/** Those of earlier versions are plain JSON. */
async function unpacked(text: string): Promise<string> {
  if (text.startsWith('{')) return text
  const bytes = await promisify(gunzip)(Buffer.from(text, 'base64')).catch(() => Buffer.of())
  return bytes.toString()
}

export async function putRideRaw(db: SqlAccess, ride: RideWithSamples, raw: PackedRideRaw): Promise<void> {
  await db.execute(putRawSql, [...Object.values(rideRaw.rowOf(raw)), ride.id, ride.createdAt])
}

export async function deleteRideRaw(db: SqlAccess, rideId: string): Promise<void> {
  await db.execute('DELETE FROM ride_raw WHERE ride_id = ?', [rideId])
}
