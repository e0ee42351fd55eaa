import type { Instant } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { PushChange, SyncChange, SyncEntity } from '#core/contract/records/sync-records.ts'
import { putAnchor, readAnchor } from '../athlete/anchor-store.ts'
import { putBehaviourEstimate } from '../athlete/behaviour-estimates.ts'
import { putGoal, readGoal } from '../athlete/goal-store.ts'
import { getModelFit, putModelFit } from '../athlete/model-fits.ts'
import { putRuleEvent, putWeekSlot, readRuleEvent, readWeekSlot } from '../athlete/week-slot-store.ts'
import type { SqlAccess, SqlRow } from '../database/sql-access.ts'
import { workoutFromRow } from '../library/workout-rows.ts'
import type { Log } from '../log.ts'
import { putWellnessCorrection, readWellnessCorrection } from '../nights/wellness-correction-store.ts'
import { putWellnessDay } from '../nights/wellness-day-store.ts'
import { putRideExport } from '../rides/ride-exports.ts'
import {
  breakColumns,
  breakFromRow,
  putCalendarBreak,
  putPlanSchedule,
  putScheduledWorkout,
  scheduleColumns,
  workoutColumns as scheduledColumns,
  workoutFromRow as scheduledFromRow,
  scheduleFromRow,
} from '../schedule/calendar-rows.ts'
import {
  putPlanChange,
  putStandingYes,
  readPlanChange,
  readStandingYes,
} from '../schedule/plan-change-store.ts'
import { mergeServerAthlete, readAthlete } from './athlete-row.ts'
import { changedAt } from './outbox.ts'
import { putServerRide, readRideToPush } from './ride-row.ts'
import { followWorkout, type MergedWorkouts, putServerWorkout } from './workout-row.ts'

/** Where each synced entity lies, how its row goes up and how one from the server is written. */
export interface SyncRows {
  /** Nothing for a row that is gone or never goes up. Fails for one that can't be read. */
  read(entity: string, id: EntityId, userId: EntityId): Promise<PushChange | undefined>
  /** As `changedAt` tells it. Nothing for the rider's settings, which are joined one by one. */
  updatedAt(db: SqlAccess, entity: SyncEntity, id: EntityId): Promise<Instant | undefined>
  /** Writes a change of the server: only while the rider's own changes are not queued. */
  apply(db: SqlAccess, change: SyncChange): Promise<void>
  /** Rows that came after two workouts became one may still name the one that went. */
  followMerged(): Promise<void>
}

type RowOf<Entity extends SyncEntity> = Extract<SyncChange, { entity: Entity; op: 'upsert' }>['row']

interface SyncedTable<Row> {
  /** Absent for what only the server makes. */
  readonly read?: (db: SqlAccess, id: EntityId) => Promise<object | undefined>
  readonly put: (db: SqlAccess, row: Row) => Promise<void>
}

/** Each entity but the rider's settings has the table of its name. */
type SyncedTables = { readonly [Entity in Exclude<SyncEntity, 'athlete'>]: SyncedTable<RowOf<Entity>> }

const syncedTables = (merged: MergedWorkouts): SyncedTables => ({
  ride: { read: readRideToPush, put: putServerRide },
  workout: {
    read: reader('workout', '*', ownWorkoutFromRow),
    put: (db, row) => putServerWorkout(db, row, merged),
  },
  plan_schedule: { read: reader('plan_schedule', scheduleColumns, scheduleFromRow), put: putPlanSchedule },
  scheduled_workout: {
    read: reader('scheduled_workout', scheduledColumns, scheduledFromRow),
    put: putScheduledWorkout,
  },
  calendar_break: { read: reader('calendar_break', breakColumns, breakFromRow), put: putCalendarBreak },
  week_slot: { read: readWeekSlot, put: putWeekSlot },
  rule_event: { read: readRuleEvent, put: putRuleEvent },
  anchor: { read: readAnchor, put: putAnchor },
  goal: { read: readGoal, put: putGoal },
  wellness_correction: { read: readWellnessCorrection, put: putWellnessCorrection },
  plan_change: { read: readPlanChange, put: putPlanChange },
  standing_yes: { read: readStandingYes, put: putStandingYes },
  model_fit: { read: async (db, id) => (await getModelFit(db, id)) ?? unreadable(), put: putModelFit },
  ride_export: { put: putRideExport },
  wellness_day: { put: putWellnessDay },
  behaviour_estimate: { put: putBehaviourEstimate },
})

export function createSyncRows(db: SqlAccess, log: Log): SyncRows {
  const merged: MergedWorkouts = new Map()
  const tables = syncedTables(merged)

  const readStored = async (entity: string, id: EntityId) => {
    const read = (tables as Readonly<Record<string, SyncedTable<never>>>)[entity]?.read
    if (!read) return undefined
    const [stored] = await db.query(`SELECT updated_at FROM ${entity} WHERE id = ?`, [id])
    const row = stored && (await read(db, id))
    return row && { updatedAt: String(stored.updated_at), row }
  }

  return {
    async read(entity, id, userId) {
      const found = entity === 'athlete' ? await readAthlete(db, log) : await readStored(entity, id)
      // the reader of an entity gives its record, which the request is checked for once more
      return (
        found && ({ entity, op: 'upsert', id: entity === 'athlete' ? userId : id, ...found } as PushChange)
      )
    },
    updatedAt: async (handle, entity, id) =>
      entity === 'athlete' ? undefined : changedAt(handle, entity, id),
    async apply(handle, change) {
      if (change.entity === 'athlete') {
        if (change.op === 'upsert') await mergeServerAthlete(handle, change.row)
      } else if (change.op === 'delete') {
        await handle.execute(`DELETE FROM ${change.entity} WHERE id = ?`, [change.id])
      } else {
        const { put } = tables[change.entity] as SyncedTable<typeof change.row>
        await put(handle, change.row)
      }
    },
    followMerged: () =>
      db.transaction(async (handle) => {
        for (const [given, kept] of merged) await followWorkout(handle, given, kept)
      }),
  }
}

/** Only asked for rows that are there. */
function unreadable(): never {
  throw new Error('This version cannot read it.')
}

function reader<T extends object>(
  table: string,
  columns: string,
  fromRow: (row: SqlRow) => T | undefined,
): (db: SqlAccess, id: EntityId) => Promise<T | undefined> {
  return async (db, id) => {
    const [row] = await db.query(`SELECT ${columns} FROM ${table} WHERE id = ?`, [id])
    return row && fromRow(row)
  }
}

/** The catalog's workouts have no owner, and are the server's. */
function ownWorkoutFromRow(row: SqlRow) {
  return row.owner_id === null ? undefined : workoutFromRow(row)
}
