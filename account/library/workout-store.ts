import type { Instant } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { LibraryQuery, WorkoutPage, WorkoutSummary } from '#core/contract/records/library-views.ts'
import type { Workout, WorkoutLength } from '#core/contract/records/workout-records.ts'
import type { SwapWindow } from '#core/training/workouts/swap-candidates.ts'
import { familyByKey } from '#core/workouts/family-catalog.ts'
import { tokenizeWorkoutSearch } from '#core/workouts/workout-search.ts'
import { type OnUnreadable, readableRows, warnUnreadable } from '../database/readable-rows.ts'
import type { SqlAccess, SqlRow } from '../database/sql-access.ts'
import { upsertSql } from '../database/upsert.ts'
import { rowsTelling } from './rows-telling.ts'
import { matchColumns, matchesWorkoutQuery } from './workout-match.ts'
import { buildWorkoutListWhere, familyPickSeconds, hasKindFilter, workoutOrder } from './workout-query.ts'
import {
  editedColumns,
  rowOfWorkout,
  workoutFromRow,
  workoutSummaryColumns,
  workoutSummaryFromRow,
} from './workout-rows.ts'

/** The library: our own workouts, the rider's, and old ones that plans and rides still name. */
export interface WorkoutStore {
  /** One page, with one variant of each family whose workouts differ in length alone. */
  list(query?: LibraryQuery): Promise<WorkoutPage>
  get(id: EntityId): Promise<Workout | undefined>
  lengths(familyIds: readonly EntityId[]): Promise<ReadonlyMap<EntityId, readonly WorkoutLength[]>>
  /** Workouts to swap for another, those nearest in length first. */
  candidates(window: SwapWindow, excludeId: EntityId, limit?: number): Promise<readonly WorkoutSummary[]>
  /** The content hash of every workout of a source, by its source key. */
  hashes(source: Workout['source']): Promise<Map<string, string>>
  /** A workout that is there already under its source key keeps its id. */
  upsert(workout: Workout): Promise<void>
  /** Only over a workout of the same owner. */
  saveCustom(workout: Workout): Promise<void>
  /** False for a workout that is not the rider's. */
  rename(id: EntityId, name: string, at: Instant): Promise<boolean>
  remove(id: EntityId): Promise<void>
}

interface WorkoutStoreOptions {
  readonly db: SqlAccess
  readonly onUnreadable?: OnUnreadable
}

/** Families whose variants differ in length alone, so that one of them stands for all in a list. */
export const groupedFamilyIds: readonly EntityId[] = [familyByKey('endurance-held')!.id]
const groupedFamilies = JSON.stringify(groupedFamilyIds)
const isGrouped = 'COALESCE(family_id IN (SELECT value FROM json_each(?)), FALSE)'

const defaultLimit = 48
const defaultCandidates = 400

const notYours = 'Only a workout you made can be changed.'

export function createWorkoutStore({
  db,
  onUnreadable = warnUnreadable('workout'),
}: WorkoutStoreOptions): WorkoutStore {
  const readRows = readableRows(onUnreadable)
  const readSummaries = (rows: readonly SqlRow[]) => readRows(rows, workoutSummaryFromRow)

  const lengths: WorkoutStore['lengths'] = async (familyIds) => {
    const grouped = familyIds.filter((id) => groupedFamilyIds.includes(id))
    if (grouped.length === 0) return new Map()
    const rows = await db.query(
      `SELECT ${workoutSummaryColumns} FROM workout
       WHERE id IN (SELECT id FROM workout WHERE collection = 'library' AND ${isGrouped})
       ORDER BY duration_seconds, id`,
      [JSON.stringify(grouped)],
    )
    const byFamily = new Map<EntityId, WorkoutLength[]>()
    for (const { familyId, id, durationSeconds, load, effort } of readSummaries(rows)) {
      if (!familyId) continue
      const known = byFamily.get(familyId) ?? []
      byFamily.set(familyId, [...known, { id, durationSeconds, load, effort }])
    }
    return byFamily
  }

  const withLengths = async <T extends WorkoutSummary>(workouts: readonly T[]): Promise<T[]> => {
    const found = await lengths([...new Set(workouts.flatMap(({ familyId }) => familyId ?? []))])
    return workouts.map((workout) => {
      const ofFamily = found.get(workout.familyId ?? '')
      return ofFamily ? { ...workout, lengths: ofFamily } : workout
    })
  }

  /**
   * The workouts with the efforts of a search, such as `8 × 45 s`: cards have them in their titles, and riders write
   * them as `8x45s`. All else is found without reading every workout.
   */
  const withEfforts = async (search?: string): Promise<ReadonlyMap<string, readonly EntityId[]>> => {
    const found = new Map<string, readonly EntityId[]>()
    const efforts = tokenizeWorkoutSearch(search).filter(({ text }) => /\d [×s]/.test(text))
    if (efforts.length === 0) return found
    const rows = await db.query(
      "SELECT id, name, description, steps, test FROM workout WHERE collection = 'library'",
    )
    for (const { text } of efforts) found.set(text, idsOf(await rowsTelling(rows, text)))
    return found
  }

  /** One page of what the query finds: of a family's variants only the one that suits its length best. */
  const find = async (query: LibraryQuery): Promise<{ readonly ids: string[]; readonly total: number }> => {
    const { offset = 0, limit = defaultLimit, sort = 'name' } = query
    const { where, params } = buildWorkoutListWhere(query, await withEfforts(query.search))
    const variants = await db.query(
      `SELECT id FROM (
         SELECT id, ROW_NUMBER() OVER (
           PARTITION BY family_id ORDER BY ABS(duration_seconds - ?), duration_seconds, id
         ) AS place FROM workout WHERE ${isGrouped} AND ${where}
       ) WHERE place = 1`,
      [familyPickSeconds(query), groupedFamilies, ...params],
    )
    const found = `FROM workout WHERE ${where}
      AND (NOT ${isGrouped} OR id IN (SELECT value FROM json_each(?)))`
    const values = [...params, groupedFamilies, JSON.stringify(idsOf(variants))]
    const order = `ORDER BY ${query.zone === 2 ? `${isGrouped} DESC, ` : ''}${workoutOrder[sort]}`
    const ordered = query.zone === 2 ? [...values, groupedFamilies] : values

    if (hasKindFilter(query)) {
      const rows = await db.query(`SELECT ${matchColumns.join(', ')} ${found} ${order}`, ordered)
      const matching = rows.filter((row) => matchesWorkoutQuery(row, query))
      return { ids: idsOf(matching.slice(offset, offset + limit)), total: matching.length }
    }
    const [count] = await db.query(`SELECT COUNT(*) AS total ${found}`, values)
    const rows = await db.query(`SELECT id ${found} ${order} LIMIT ? OFFSET ?`, [...ordered, limit, offset])
    return { ids: idsOf(rows), total: Number(count?.total) }
  }

  return {
    lengths,

    async list(query = {}) {
      const { ids, total } = await find(query)
      const rows = await db.query(
        `SELECT ${workoutSummaryColumns} FROM workout WHERE id IN (SELECT value FROM json_each(?))`,
        [JSON.stringify(ids)],
      )
      const read = new Map(readSummaries(rows).map((workout) => [workout.id, workout]))
      const items = ids.map((id) => read.get(id)).filter((workout) => workout !== undefined)
      return { items: await withLengths(items), total }
    },

    async get(id) {
      const rows = await db.query('SELECT * FROM workout WHERE id = ?', [id])
      const [workout] = await withLengths(readRows(rows, workoutFromRow))
      return workout
    },

    async candidates(window, excludeId, limit = defaultCandidates) {
      const { minSeconds, maxSeconds, minIntensity, maxIntensity } = window
      const rows = await db.query(
        `SELECT ${workoutSummaryColumns} FROM workout
         WHERE id <> ? AND load > 0 AND test IS NULL AND collection = 'library'
           AND duration_seconds BETWEEN ? AND ? AND effort BETWEEN ? AND ?
         ORDER BY ABS(duration_seconds - ?), id LIMIT ?`,
        [excludeId, minSeconds, maxSeconds, minIntensity, maxIntensity, (minSeconds + maxSeconds) / 2, limit],
      )
      return readSummaries(rows)
    },

    async hashes(source) {
      const rows = await db.query('SELECT source_key, content_hash FROM workout WHERE source = ?', [source])
      return new Map(rows.map((row) => [String(row.source_key), String(row.content_hash)]))
    },

    upsert: (workout) => putWorkout(db, workout),

    async saveCustom(workout) {
      await db.transaction(async (handle) => {
        const [existing] = await handle.query('SELECT owner_id FROM workout WHERE id = ?', [workout.id])
        if (!existing) return putWorkout(handle, workout)
        if (existing.owner_id === null || existing.owner_id !== workout.ownerId) throw new Error(notYours)
        const row = rowOfWorkout(workout)
        await handle.execute(
          `UPDATE workout SET ${editedColumns.map((column) => `${column} = ?`).join(', ')} WHERE id = ?`,
          [...editedColumns.map((column) => row[column] ?? null), workout.id],
        )
      })
    },

    async rename(id, name, at) {
      const rows = await db.query(
        'UPDATE workout SET name = ?, updated_at = ? WHERE id = ? AND owner_id IS NOT NULL RETURNING id',
        [name, at, id],
      )
      return rows.length > 0
    },

    remove: (id) => db.execute('DELETE FROM workout WHERE id = ?', [id]),
  }
}

function idsOf(rows: readonly SqlRow[]): string[] {
  return rows.map(({ id }) => String(id))
}

async function putWorkout(db: SqlAccess, workout: Workout): Promise<void> {
  const row = rowOfWorkout(workout)
  const sql = upsertSql('workout', Object.keys(row), {
    on: ['source', 'source_key'],
    kept: ['id', 'created_at'],
  })
  await db.execute(sql, Object.values(row))
}
