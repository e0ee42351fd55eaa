import type { EntityId } from '#core/base/ids.ts'
import { isDamagedFile } from '../database/readable-rows.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import { rowsTelling } from '../library/rows-telling.ts'

/**
 * The rides in whose workout's title a text stands, as the history shows it. Only the workouts that were ridden are
 * read for it: a rider types letter by letter.
 */
export async function titledRides(db: SqlAccess, text: string): Promise<readonly EntityId[]> {
  try {
    const found = await rowsTelling(await db.query(riddenWorkouts), text)
    const workouts = found.map((row) => row.workout_id)
    if (workouts.length === 0) return []
    const rides = await db.query('SELECT id FROM ride WHERE workout_id IN (SELECT value FROM json_each(?))', [
      JSON.stringify(workouts),
    ])
    return rides.map((row) => String(row.id))
  } catch (error) {
    if (!isDamagedFile(error)) throw error
    // the names lie elsewhere in the file
    return []
  }
}

/** One that is no longer in the library is known from its rides. */
const riddenWorkouts = `
  SELECT id AS workout_id, steps, test FROM workout WHERE id IN (SELECT workout_id FROM ride)
  UNION ALL
  SELECT workout_id, steps, NULL FROM ride
    WHERE workout_id IS NOT NULL AND workout_id NOT IN (SELECT id FROM workout)`
