import { instantOf } from '#core/base/days.ts'
import { newId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import { parseCheckpoint } from '#core/contract/inputs/checkpoint-check.ts'
import type { CheckpointAddition, RideCheckpoint } from '#core/contract/records/checkpoint-records.ts'
import { rideLimits } from '#core/contract/records/limits.ts'
import type { RideSample, RrInterval } from '#core/contract/records/ride-records.ts'
import { mergeAdjacentSteps } from '#core/training/workouts/step-merging.ts'
import { compactWorkoutSteps } from '#core/training/workouts/workout-seconds.ts'
import { giveWay } from '../database/give-way.ts'
import type { OnUnreadable } from '../database/readable-rows.ts'
import type { SqlAccess, SqlRow } from '../database/sql-access.ts'

/** The one ride in progress of an account, as far as it was saved. */
export interface CheckpointStore {
  loadCheckpoint(): Promise<RideCheckpoint | undefined>
  /** Replaces whatever ride was in progress. */
  saveCheckpoint(checkpoint: RideCheckpoint): Promise<void>
  /** Writes what is new and nothing of what is stored already. */
  appendCheckpoint(addition: CheckpointAddition): Promise<void>
  clearCheckpoint(): Promise<void>
}

const checkpointRowId = 'current'
/** A long ride has thousands of chunks; so many are read at a time. */
const chunksAtOnce = 200

export function createCheckpointStore(db: SqlAccess, onUnreadable: OnUnreadable): CheckpointStore {
  const clearCheckpoint = () => db.transaction(deleteCheckpointRows)

  return {
    clearCheckpoint,

    async loadCheckpoint() {
      const row = await checkpointRow(db)
      if (!row) return undefined
      const [saved] = await db.query('SELECT id FROM ride WHERE id = ?', [String(row.ride_id)])
      if (saved) {
        await clearCheckpoint()
        return undefined
      }
      try {
        const recorded = await readChunks(db, Number(row.sample_count))
        const after = await checkpointRow(db)
        // another ride began, or this one was saved, while its samples were read
        if (after?.ride_id !== row.ride_id || after?.created_at !== row.created_at) return undefined
        return compactCheckpointSteps(parseCheckpoint(joinCheckpoint(row, recorded)))
      } catch (error) {
        onUnreadable(checkpointRowId, error)
        return undefined
      }
    },

    saveCheckpoint: (checkpoint) =>
      db.transaction(async (handle) => {
        const { samples, rr, capture: _, ...state } = checkpoint
        const at = instantOf(checkpoint.savedAt)
        await deleteCheckpointRows(handle)
        await handle.execute(
          `INSERT INTO ride_checkpoint (id, ride_id, state, progress, sample_count, created_at, updated_at)
           VALUES (?, ?, ?, ?, ?, ?, ?)`,
          [
            checkpointRowId,
            checkpoint.rideId,
            JSON.stringify({ ...state, samples: [] }),
            checkpointProgressJson(checkpoint),
            samples.length,
            at,
            at,
          ],
        )
        await insertCheckpointSamples(handle, samples, checkpoint.savedAt, rr)
      }),

    appendCheckpoint: (addition) =>
      db.transaction(async (handle) => {
        const { samples, rr, savedAt } = addition
        const stored = checkCheckpointAppend(await checkpointRow(handle), addition)
        await insertCheckpointSamples(handle, samples, savedAt, rr)
        await handle.execute(
          'UPDATE ride_checkpoint SET progress = ?, sample_count = ?, updated_at = ? WHERE id = ?',
          [checkpointProgressJson(addition), stored + samples.length, instantOf(savedAt), checkpointRowId],
        )
      }),
  }
}

async function checkpointRow(db: SqlAccess): Promise<SqlRow | undefined> {
  const [row] = await db.query('SELECT * FROM ride_checkpoint WHERE id = ?', [checkpointRowId])
  return row
}

async function deleteCheckpointRows(db: SqlAccess): Promise<void> {
  await db.execute('DELETE FROM ride_checkpoint_samples')
  await db.execute('DELETE FROM ride_checkpoint')
}

async function insertCheckpointSamples(
  db: SqlAccess,
  samples: readonly RideSample[],
  savedAtMs: number,
  rr: readonly RrInterval[] = [],
): Promise<void> {
  const [first] = samples
  if (!first) return
  const at = instantOf(savedAtMs)
  await db.execute(
    'INSERT INTO ride_checkpoint_samples (id, first_t, samples, created_at, updated_at) VALUES (?, ?, ?, ?, ?)',
    [
      newId('checkpointSamples', savedAtMs),
      first.t,
      JSON.stringify(rr.length > 0 ? { samples, rr } : samples),
      at,
      at,
    ],
  )
}

/** How many samples are stored, when the addition goes on where they end. */
function checkCheckpointAppend(row: SqlRow | undefined, { rideId, samples }: CheckpointAddition): number {
  if (row?.ride_id !== rideId) throw new Error('There is no checkpoint for this ride to add to.')
  const stored = Number(row.sample_count)
  const [first] = samples
  if (first && first.t !== stored) throw new Error('The checkpoint does not line up with the ride.')
  if (stored + samples.length > rideLimits.samples) {
    throw new Error('The ride is too long to record any more.')
  }
  return stored
}

function checkpointProgressJson({
  engine: { elapsed, paused, intensityPct },
  savedAt,
  capture,
}: Pick<CheckpointAddition, 'engine' | 'savedAt' | 'capture'>): string {
  return JSON.stringify({ engine: { elapsed, paused, intensityPct }, savedAt, capture })
}

interface Recorded {
  readonly samples: readonly unknown[]
  readonly rr: readonly RrInterval[]
}

/** What an addition writes meanwhile comes after the count and is left out. */
async function readChunks(db: SqlAccess, sampleCount: number): Promise<Recorded> {
  const samples: unknown[] = []
  const rr: RrInterval[] = []
  for (let from = -1, isMore = true; isMore; ) {
    const rows = await db.query(
      `SELECT first_t, samples FROM ride_checkpoint_samples WHERE first_t > ? ORDER BY first_t LIMIT ${chunksAtOnce}`,
      [from],
    )
    for (const row of rows) {
      if (samples.length >= sampleCount) break
      const chunk: unknown = JSON.parse(String(row.samples))
      const part = Array.isArray(chunk) ? { samples: chunk } : recordOf(chunk)
      if (Array.isArray(part?.samples)) for (const sample of part.samples) samples.push(sample)
      if (Array.isArray(part?.rr)) for (const pair of part.rr) rr.push(pair)
      from = Number(row.first_t)
    }
    isMore = rows.length === chunksAtOnce && samples.length < sampleCount
    if (isMore) await giveWay()
  }
  // a heartbeat can belong to the second before its chunk, and one early pair must not cost the rider the ride
  return { samples, rr: rr.sort(([a], [b]) => a - b) }
}

function joinCheckpoint(row: SqlRow, { samples, rr }: Recorded): unknown {
  const state = recordOf(JSON.parse(String(row.state)))
  const progress = recordOf(JSON.parse(String(row.progress)))
  return present({
    ...state,
    engine: { ...recordOf(state?.engine), ...recordOf(progress?.engine) },
    savedAt: progress?.savedAt,
    samples,
    rr: rr.length > 0 ? rr : undefined,
    capture: progress?.capture,
  })
}

/** A test keeps its steps: they are counted to find where it stands. */
function compactCheckpointSteps(checkpoint: RideCheckpoint): RideCheckpoint {
  const { workout, engine, samples } = checkpoint
  if (workout.test || workout.heartTest) return checkpoint
  const compact = compactWorkoutSteps(engine.steps, samples)
  if (compact.steps.length === engine.steps.length) return checkpoint
  return {
    ...checkpoint,
    workout: { ...workout, steps: mergeAdjacentSteps(workout.steps).steps },
    engine: { ...engine, steps: compact.steps },
    samples: compact.samples,
  }
}
