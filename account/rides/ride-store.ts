import { type Instant, localDateOf } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import { parseSamples } from '#core/contract/inputs/sample-checks.ts'
import {
  type Ride,
  type RideCurves,
  type RideHeartResponse,
  RideResponse,
  type RideSample,
  type RidesPage,
  type RidesQuery,
  type RideWithSamples,
  type SourceFeedback,
  type TrainerMode,
} from '#core/contract/records/ride-records.ts'
import type {
  CurveRange,
  HeartTestRide,
  RideEffort,
  RideHistoryEntry,
  SpikesChange,
} from '#core/contract/records/ride-views.ts'
import { bestOfCurves } from '#core/training/rides/power-curve.ts'
import { isMoment, jsonOrNull, readJson, textOf } from '../database/columns.ts'
import { giveWay } from '../database/give-way.ts'
import { isDamagedFile, type OnUnreadable, readableRows, warnUnreadable } from '../database/readable-rows.ts'
import type { SqlAccess, SqlRow, SqlValue } from '../database/sql-access.ts'
import { type CheckpointStore, createCheckpointStore } from './checkpoint-store.ts'
import { packRideRaw, putRideRaw, putRideRr, readRideRr } from './ride-attachments.ts'
import { buildRideListWhere } from './ride-query.ts'
import {
  curvesFromRow,
  putRide,
  rideCurveColumns,
  rideFromRow,
  rideListColumns,
  rideSummaryFromRow,
  testOf,
  wholeRideColumns,
} from './ride-rows.ts'
import { rideSlices } from './ride-slices.ts'
import { sameRides } from './same-rides.ts'
import { titledRides } from './titled-rides.ts'

/** The account's rides and its ride in progress. A row that cannot be read is reported and passed over. */
export interface RideStore extends CheckpointStore {
  /** Newest first. The total counts unreadable rides too. */
  list(query?: RidesQuery): Promise<RidesPage>
  get(id: EntityId): Promise<RideWithSamples | undefined>
  /** Oldest first, the end not included. */
  byDateRange(from: Instant, to: Instant): Promise<readonly Ride[]>
  /** The best of the range's rides at every curve duration. */
  bestCurve(range: CurveRange): Promise<RideCurves>
  history(): Promise<readonly RideHistoryEntry[]>
  /** The history with how hard each ride was. */
  efforts(): Promise<readonly RideEffort[]>
  latestTrainerMode(): Promise<TrainerMode | undefined>
  heartTests(): Promise<readonly HeartTestRide[]>
  /** Rides whose samples are here but whose curves were never worked out, newest first. */
  withoutCurves(limit: number): Promise<readonly RideWithoutCurves[]>

  save(ride: RideWithSamples): Promise<void>
  /**
   * Stores a ride from outside, and with it whatever must not be missing once it is here. False when it is here
   * already, whatever brought it in.
   */
  saveNew(ride: RideWithSamples, storeWithIt?: (db: SqlAccess) => Promise<void>): Promise<boolean>
  delete(id: EntityId): Promise<void>
  // These answer false when there is no such ride.
  /** Only a ride brought in from elsewhere takes another name. */
  rename(id: EntityId, name: string, at: Instant): Promise<boolean>
  /** Keeps the ride's date: what was worked out must not win over an answer that the rider gives elsewhere. */
  setHeart(id: EntityId, heart: RideHeartResponse): Promise<boolean>
  setResponse(id: EntityId, response: RideResponse, at: Instant): Promise<boolean>
  setPowerSpikes(id: EntityId, change: SpikesChange, at: Instant): Promise<boolean>
  /** A ride that once ended early stays one. */
  setSourceFeedback(
    id: EntityId,
    feedback: SourceFeedback,
    endedEarly: boolean,
    at: Instant,
  ): Promise<boolean>
  setCurves(id: EntityId, curves: RideCurves): Promise<void>
}

interface RideWithoutCurves {
  readonly id: EntityId
  readonly samples: readonly RideSample[]
}

interface RideStoreOptions {
  readonly db: SqlAccess
  readonly onUnreadable?: OnUnreadable
}

const defaultLimit = 50
/** Reading a summary means walking past the ride's samples. */
const summariesAtOnce = 20

export function createRideStore({ db, onUnreadable = warnUnreadable('ride') }: RideStoreOptions): RideStore {
  const readRows = readableRows(onUnreadable)

  /** A damaged place in the file costs the rides that lie there, and no others. */
  const rowsOf = async (ids: readonly string[], columns: string): Promise<readonly SqlRow[]> => {
    try {
      const among = 'id IN (SELECT value FROM json_each(?))'
      return await db.query(`SELECT ${columns} FROM ride WHERE ${among}`, [JSON.stringify(ids)])
    } catch (error) {
      if (!isDamagedFile(error)) throw error
      if (ids.length > 1) return (await Promise.all(ids.map((id) => rowsOf([id], columns)))).flat()
      for (const id of ids) onUnreadable(id, error)
      return []
    }
  }

  const summaries = async (ids: readonly string[]): Promise<Ride[]> => {
    const rides: Ride[] = []
    for (let start = 0; start < ids.length; start += summariesAtOnce) {
      if (start > 0) await giveWay()
      const slice = ids.slice(start, start + summariesAtOnce)
      const rows = await rowsOf(slice, rideListColumns)
      const found = new Map(readRows(rows, rideSummaryFromRow).map((ride) => [ride.id, ride]))
      rides.push(...slice.map((id) => found.get(id)).filter((ride) => ride !== undefined))
    }
    return rides
  }

  const update = async (id: EntityId, changes: string, params: readonly SqlValue[], where = 'TRUE') => {
    const rows = await db.query(`UPDATE ride SET ${changes} WHERE id = ? AND ${where} RETURNING id`, [
      ...params,
      id,
    ])
    return rows.length > 0
  }

  const saveIf = async (
    ride: RideWithSamples,
    isWanted: (handle: SqlAccess) => Promise<boolean>,
    storeWithIt?: (handle: SqlAccess) => Promise<void>,
  ): Promise<boolean> => {
    const { rr } = ride
    const raw = ride.raw && (await packRideRaw(ride.raw))
    return db.transaction(async (handle) => {
      if (!(await isWanted(handle))) return false
      await putRide(handle, ride)
      if (rr) await putRideRr(handle, ride, rr)
      if (raw) await putRideRaw(handle, ride, raw)
      await storeWithIt?.(handle)
      return true
    })
  }

  return {
    ...createCheckpointStore(db, onUnreadable),

    async list(query = {}) {
      const { where, params } = buildRideListWhere(query, query.name ? await titledRides(db, query.name) : [])
      const [count] = await db.query(`SELECT COUNT(*) AS total FROM ride WHERE ${where}`, params)
      const rows = await db.query(
        `SELECT id FROM ride WHERE ${where} ORDER BY started_at DESC, id DESC LIMIT ? OFFSET ?`,
        [...params, query.limit ?? defaultLimit, query.offset ?? 0],
      )
      return { items: await summaries(idsOf(rows)), total: Number(count?.total) }
    },

    async get(id) {
      const [ride] = readRows(await rowsOf([id], wholeRideColumns), rideFromRow)
      return ride && present({ ...ride, rr: await readRideRr(db, id) })
    },

    async byDateRange(from, to) {
      const rows = await db.query(
        'SELECT id FROM ride WHERE started_at >= ? AND started_at < ? ORDER BY started_at, id',
        [from, to],
      )
      return summaries(idsOf(rows))
    },

    async bestCurve({ from, to, exceptRideId }) {
      const range = buildRideListWhere(present({ since: from, until: to }))
      const condition = {
        where: `power_curve IS NOT NULL AND weighted_curve IS NOT NULL AND id <> ? AND ${range.where}`,
        params: [exceptRideId ?? '', ...range.params],
      }
      let best = bestOfCurves([])
      for await (const rows of rideSlices(db, rideCurveColumns, condition)) {
        const curves = rows.map(curvesFromRow)
        best = bestOfCurves([best, ...curves.filter((curve) => curve !== undefined)])
      }
      return best
    },

    async history() {
      const entries: RideHistoryEntry[] = []
      for await (const rows of rideSlices(db, historyColumns)) {
        for (const row of rows) entries.push(historyEntryOf(row))
      }
      return entries
    },

    async efforts() {
      const entries: RideEffort[] = []
      for await (const rows of rideSlices(db, `${historyColumns}, effort, seconds_in_zone, response`)) {
        entries.push(...readRows(rows, effortOf))
      }
      return entries
    },

    async latestTrainerMode() {
      const [row] = await db.query(
        `SELECT trainer_mode FROM ride WHERE trainer_mode IS NOT NULL AND test IS NULL
         ORDER BY started_at DESC, id DESC LIMIT 1`,
      )
      const mode = row?.trainer_mode
      return mode === 'erg' || mode === 'resistance' ? mode : undefined
    },

    async heartTests() {
      const rows = await db.query(
        `SELECT id, started_at, test FROM ride WHERE test LIKE '%"kind":"heart"%' ORDER BY started_at, id`,
      )
      return rows.flatMap((row) => {
        const test = testOf(row.test)
        if (test?.kind !== 'heart' || !test.result || !isMoment(row.started_at)) return []
        return [{ id: String(row.id), at: row.started_at, result: test.result }]
      })
    },

    async withoutCurves(limit) {
      const rows = await db.query(
        `SELECT id FROM ride WHERE samples_fetched = 1
           AND NOT (json_valid(COALESCE(power_curve, '')) AND json_valid(COALESCE(weighted_curve, '')))
         ORDER BY started_at DESC LIMIT ?`,
        [limit],
      )
      const rides: RideWithoutCurves[] = []
      for (const id of idsOf(rows)) {
        const found = await db.query('SELECT id, samples FROM ride WHERE id = ?', [id])
        const [samples = []] = readRows(found, (row) => parseSamples(JSON.parse(String(row.samples))))
        rides.push({ id, samples })
        await giveWay()
      }
      return rides
    },

    async save(ride) {
      await saveIf(ride, async () => true)
    },
    saveNew: (ride, storeWithIt) =>
      saveIf(
        ride,
        async (handle) => (await sameRides(handle, { ...ride, ...ride.metrics })).length === 0,
        storeWithIt,
      ),

    delete: (id) => db.execute('DELETE FROM ride WHERE id = ?', [id]),

    rename: (id, name, at) =>
      update(
        id,
        "original_name = COALESCE(original_name, workout_name, ''), workout_name = ?, updated_at = ?",
        [name, at],
        "COALESCE(source, '') <> ''",
      ),

    setHeart: (id, heart) => update(id, 'heart = ?', [JSON.stringify(heart)]),

    setResponse: (id, response, at) =>
      update(id, 'response = ?, updated_at = ?', [JSON.stringify(response), at]),

    setPowerSpikes: (id, { metrics, curves, powerSpikes }, at) =>
      update(
        id,
        'power_spikes = ?, max_power_watts = ?, power_curve = ?, weighted_curve = ?, updated_at = ?',
        [
          jsonOrNull(powerSpikes),
          metrics.maxPowerWatts,
          jsonOrNull(curves?.power),
          jsonOrNull(curves?.weighted),
          at,
        ],
      ),

    setSourceFeedback: (id, feedback, endedEarly, at) =>
      update(id, 'source_feedback = ?, ended_early = MAX(ended_early, ?), updated_at = ?', [
        JSON.stringify(feedback),
        endedEarly ? 1 : 0,
        at,
      ]),

    async setCurves(id, { power, weighted }) {
      await update(id, 'power_curve = ?, weighted_curve = ?', [
        JSON.stringify(power),
        JSON.stringify(weighted),
      ])
    },
  }
}

const historyColumns = 'duration_seconds, outdoor, ftp_watts, weighted_power_watts, load, workout_name'

function effortOf(row: SqlRow): RideEffort {
  return present<RideEffort>({
    ...historyEntryOf(row),
    id: String(row.id),
    effort: Number(row.effort),
    secondsInZone: JSON.parse(String(row.seconds_in_zone)),
    rpe: readJson(RideResponse, row.response)?.rpe,
  })
}

function historyEntryOf(row: SqlRow): RideHistoryEntry {
  const startedAt = String(row.started_at)
  return present({
    startedAt,
    localDate: localDateOf(startedAt),
    durationSeconds: Number(row.duration_seconds),
    outdoor: row.outdoor === 1,
    ftpWatts: Number(row.ftp_watts),
    weightedPowerWatts: Number(row.weighted_power_watts),
    load: Number(row.load),
    workoutName: textOf(row.workout_name),
  })
}

function idsOf(rows: readonly SqlRow[]): string[] {
  return rows.map((row) => String(row.id))
}
