import { promisify } from 'node:util'
import { gunzip, gzip } from 'node:zlib'
import { present } from '#core/base/present.ts'
import { readAs } from '#core/contract/records/fields.ts'
import { rideLimits } from '#core/contract/records/limits.ts'
import { RideRaw, RideRr, type RideWithSamples } from '#core/contract/records/ride-records.ts'
import { readColumn } from '../database/columns.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import { upsertSql } from '../database/upsert.ts'

// What a ride carries beside its own row. Both go with the ride when it is deleted.

const putRrSql = upsertSql(
  'ride_rr',
  ['id', 'ride_id', 'verdict', 'settled_seconds', 'intervals', 'created_at', 'updated_at'],
  { on: ['ride_id'], kept: ['id', 'created_at'] },
)
const putRawSql = upsertSql('ride_raw', ['id', 'ride_id', 'format', 'file_name', 'messages', 'created_at'], {
  on: ['ride_id'],
  kept: ['id', 'created_at'],
})

export async function readRideRr(db: SqlAccess, rideId: string): Promise<RideRr | undefined> {
  const [row] = await db.query(
    'SELECT id, verdict, settled_seconds, intervals FROM ride_rr WHERE ride_id = ?',
    [rideId],
  )
  if (!row) return undefined
  const rr = {
    id: row.id,
    verdict: row.verdict ?? undefined,
    settledSeconds: row.settled_seconds ?? undefined,
    intervals: readColumn(row.intervals, (intervals) => intervals),
  }
  return readAs(RideRr, present(rr))
}

export async function putRideRr(
  db: SqlAccess,
  ride: Pick<RideWithSamples, 'id' | 'createdAt' | 'updatedAt'>,
  rr: RideRr,
): Promise<void> {
  await db.execute(putRrSql, [
    rr.id,
    ride.id,
    rr.verdict ?? null,
    rr.settledSeconds ?? null,
    JSON.stringify(rr.intervals),
    ride.createdAt,
    ride.updatedAt,
  ])
}

/** The messages of the file that a ride was read from. */
export async function readRideRaw(db: SqlAccess, rideId: string): Promise<RideRaw | undefined> {
  const [row] = await db.query('SELECT id, format, file_name, messages FROM ride_raw WHERE ride_id = ?', [
    rideId,
  ])
  if (!row) return undefined
  const raw = {
    id: row.id,
    format: row.format,
    fileName: row.file_name ?? undefined,
    messages: readColumn(await unpacked(String(row.messages)), (messages) => messages),
  }
  return readAs(RideRaw, present(raw))
}

/**
 * The messages as they are stored: they shrink to a seventh, and an hour's ride has a megabyte of them. Nothing when
 * there are too many to be kept.
 */
export async function packRideRaw({ messages, ...raw }: RideRaw): Promise<PackedRideRaw | undefined> {
  const text = JSON.stringify(messages)
  if (text.length > rideLimits.rawChars) return undefined
  const packed = await promisify(gzip)(text)
  return { ...raw, packed: packed.toString('base64') }
}

type PackedRideRaw = Omit<RideRaw, 'messages'> & { readonly packed: string }

/** Those of earlier versions are plain JSON. */
async function unpacked(text: string): Promise<string> {
  if (text.startsWith('{')) return text
  const bytes = await promisify(gunzip)(Buffer.from(text, 'base64')).catch(() => Buffer.of())
  return bytes.toString()
}

export async function putRideRaw(db: SqlAccess, ride: RideWithSamples, raw: PackedRideRaw): Promise<void> {
  await db.execute(putRawSql, [raw.id, ride.id, raw.format, raw.fileName ?? null, raw.packed, ride.createdAt])
}

export async function deleteRideRaw(db: SqlAccess, rideId: string): Promise<void> {
  await db.execute('DELETE FROM ride_raw WHERE ride_id = ?', [rideId])
}
