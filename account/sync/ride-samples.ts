import { type Instant, instantOf } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { parsedJson, recordOf } from '#core/base/unknown-values.ts'
import type { ApiClient } from '#core/contract/client/api-client.ts'
import { parseSamples } from '#core/contract/inputs/sample-checks.ts'
import { readAs } from '#core/contract/records/fields.ts'
import { RideRr, type RideWithSamples } from '#core/contract/records/ride-records.ts'
import { powerCurve } from '#core/training/rides/power-curve.ts'
import { giveWay } from '../database/give-way.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import { putRideRr } from '../rides/ride-attachments.ts'
import type { RideStore } from '../rides/ride-store.ts'
import { withApplyingFlag } from './sync-state.ts'

interface RideSamplesOptions {
  readonly db: SqlAccess
  readonly api: Pick<ApiClient, 'rides.samples'>
  readonly rides: Pick<RideStore, 'get'>
  /** Reads an address that the server gave out. */
  readonly read?: (url: string) => Promise<Response>
  readonly now?: () => Instant
}

/** How many rides keep the samples that the server has too. */
export const keptRides = 30
/** A long ride takes a while on a slow line. */
const readTimeoutMs = 300_000
const notLoaded = 'Ormelo couldn’t load the full graph.'
const gone = 'This ride is no longer in your account.'

/** Brings a ride's samples back from the server, in place of those of the ride that was opened longest ago. */
export async function fetchRideSamples(
  { db, api, rides, read = readAddress, now = () => instantOf(Date.now()) }: RideSamplesOptions,
  id: EntityId,
): Promise<RideWithSamples> {
  const { url } = await api['rides.samples']({ params: { id } })
  const body = recordOf(url && (await jsonOf(await read(url)))) ?? {}
  const samples = parseSamples(body.samples ?? [])
  await giveWay()
  const rr = readAs(RideRr, body.rr)
  const curves = powerCurve(samples)
  await giveWay()

  const isHere = await withApplyingFlag(db, async (handle) => {
    const [row] = await handle.query(
      `UPDATE ride SET samples = ?, samples_fetched = 1, samples_on_server = 1, samples_used_at = ?,
         power_curve = COALESCE(power_curve, ?), weighted_curve = COALESCE(weighted_curve, ?)
       WHERE id = ? RETURNING created_at, updated_at`,
      [JSON.stringify(samples), now(), JSON.stringify(curves.power), JSON.stringify(curves.weighted), id],
    )
    if (!row) return false
    const dates = { id, createdAt: String(row.created_at), updatedAt: String(row.updated_at) }
    if (rr) await putRideRr(handle, dates, rr)
    return true
  })
  if (!isHere) throw new Error(gone)
  await evictRideSamples(db, keptRides, id)
  const ride = await rides.get(id)
  if (!ride) throw new Error(gone)
  return ride
}

const ridesAtOnce = 100

/** Drops the samples of all but the rides opened last. The server has them, and no change of theirs waits. */
export async function evictRideSamples(
  db: SqlAccess,
  keep: number,
  exceptRideId: EntityId = '',
): Promise<number> {
  const rows = await db.query(
    `SELECT id FROM ride WHERE samples_fetched = 1 AND samples_on_server = 1
     ORDER BY samples_used_at DESC, started_at DESC LIMIT -1 OFFSET ?`,
    [keep],
  )
  const ids = rows.map((row) => String(row.id)).filter((id) => id !== exceptRideId)
  let dropped = 0
  for (let start = 0; start < ids.length; start += ridesAtOnce) {
    dropped += await withApplyingFlag(db, async (handle) => {
      const freed = await handle.query(
        `UPDATE ride SET samples = '[]', samples_fetched = 0, samples_used_at = NULL
         WHERE id IN (SELECT value FROM json_each(?)) AND samples_fetched = 1 AND samples_on_server = 1
           AND id NOT IN (SELECT row_id FROM sync_outbox WHERE entity = 'ride') RETURNING id`,
        [JSON.stringify(ids.slice(start, start + ridesAtOnce))],
      )
      await handle.execute('DELETE FROM ride_rr WHERE ride_id IN (SELECT value FROM json_each(?))', [
        JSON.stringify(freed.map((row) => row.id)),
      ])
      return freed.length
    })
    await giveWay()
  }
  if (dropped > 0) await shrinkFile(db)
  return dropped
}

const pagesAtOnce = 200

/** Gives the disk what the samples filled, in steps, each of which holds up nobody. */
async function shrinkFile(db: SqlAccess): Promise<void> {
  const freePages = async () => Number((await db.query('PRAGMA freelist_count'))[0]?.freelist_count)
  for (let before = await freePages(), left = before; left > 0; before = left) {
    await db.execute(`PRAGMA incremental_vacuum(${pagesAtOnce})`)
    await giveWay()
    left = await freePages()
    // a file of an early version does not know which of its pages it can give back
    if (left >= before) return
  }
}

function readAddress(url: string): Promise<Response> {
  return fetch(url, { signal: AbortSignal.timeout(readTimeoutMs) })
}

async function jsonOf(answer: Response): Promise<unknown> {
  const body = answer.ok ? parsedJson(await answer.text()) : undefined
  // a network on the way may answer with a page of its own
  if (body === undefined) throw new Error(notLoaded)
  return body
}
