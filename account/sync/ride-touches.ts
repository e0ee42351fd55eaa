import type { Instant } from '#core/base/days.ts'
import { isSameData } from '#core/base/same-data.ts'
import { RideResponse } from '#core/contract/records/ride-records.ts'
import { jsonOrNull, readJson } from '../database/columns.ts'
import type { SqlAccess, SqlRow, SqlValue } from '../database/sql-access.ts'

// Where two rides become one, the rider may have been at work on both.

export const touchedColumns = 'response, scheduled_workout_id, workout_name, original_name, updated_at'

/** What the ride that stays lacks of the rider's work on the one that goes: columns for `touchRide`. */
export function touchesToKeep(going: SqlRow, staying: SqlRow): SqlRow {
  const kept: Record<string, SqlValue> = {}
  const response = responseOfBoth(going, staying)
  if (response) kept.response = response
  if (staying.scheduled_workout_id === null && going.scheduled_workout_id) {
    kept.scheduled_workout_id = going.scheduled_workout_id
  }
  const name = staying.workout_name ?? ''
  const isLater = String(going.updated_at) > String(staying.updated_at)
  const isRenamed = going.original_name !== null && (name === going.original_name || isLater)
  if ((name === '' || isRenamed) && going.workout_name && going.workout_name !== name) {
    kept.workout_name = going.workout_name
  }
  return kept
}

export async function touchRide(db: SqlAccess, id: string, columns: SqlRow, at: Instant): Promise<void> {
  const names = Object.keys(columns)
  if (names.length === 0) return
  const changes = [...names, 'updated_at'].map((name) => `${name} = ?`).join(', ')
  await db.execute(`UPDATE ride SET ${changes} WHERE id = ?`, [...Object.values(columns), at, id])
}

/** Of a question that was answered on both, the later answer. Nothing when the ride that stays has it all. */
function responseOfBoth(going: SqlRow, staying: SqlRow): string | undefined {
  const [gone, stayed] = [going, staying].map((row) => readJson(RideResponse, row.response))
  if (!gone) return undefined
  const timeOf = ({ editedAt, answeredAt }: RideResponse) => editedAt ?? answeredAt
  const isLater = stayed !== undefined && timeOf(gone) > timeOf(stayed)
  const both = isLater ? { ...stayed, ...gone } : { ...gone, ...stayed }
  return isSameData(both, stayed) ? undefined : (jsonOrNull(both) ?? undefined)
}
