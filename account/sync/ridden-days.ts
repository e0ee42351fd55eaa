import type { EntityId } from '#core/base/ids.ts'
import { completesScheduledWorkout } from '#core/training/workouts/completed-workout.ts'
import { readableRows } from '../database/readable-rows.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import type { Log } from '../log.ts'
import type { RidePlanLink } from '../rides/ride-plan-link.ts'
import { rideListColumns, rideSummaryFromRow } from '../rides/ride-rows.ts'

/**
 * Puts the planned days in step with the rides once everything of the server is here: before, a row may have come
 * without its ride. A day that was moved on another computer after it was ridden here is done all the same.
 * Tells whether any day changed.
 */
export async function settleRiddenDays(
  db: SqlAccess,
  link: RidePlanLink,
  deletedRides: readonly EntityId[],
  log: Log,
): Promise<boolean> {
  for (const id of deletedRides) await link.release(id)
  const ridden = await db.query(
    `SELECT ${rideListColumns} FROM ride WHERE id IN (
       SELECT ride.id FROM ride JOIN scheduled_workout AS planned ON planned.id = ride.scheduled_workout_id
       WHERE ride.scheduled_workout_id IS NOT NULL AND planned.status <> 'done'
     )`,
  )
  const readRows = readableRows((id, error) => log('a stored ride is unreadable; skipping it', id, error))
  const completing = readRows(ridden, rideSummaryFromRow).filter(completesScheduledWorkout)
  for (const ride of completing) await link.complete(ride)
  // on two computers the rider may have put one ride in the place of two planned workouts
  const second = await db.query(
    `SELECT other.id FROM (
       SELECT ride_id FROM scheduled_workout WHERE status = 'done' AND ride_id IS NOT NULL
       GROUP BY ride_id HAVING COUNT(*) > 1
     ) AS twice
     JOIN ride ON ride.id = twice.ride_id
     JOIN scheduled_workout AS named ON named.id = ride.scheduled_workout_id AND named.ride_id = ride.id
     JOIN scheduled_workout AS other ON other.ride_id = ride.id AND other.id <> named.id
     WHERE named.status = 'done' AND other.status = 'done'`,
  )
  for (const { id } of second) await link.releaseRow(String(id))
  return completing.length > 0 || deletedRides.length > 0 || second.length > 0
}
