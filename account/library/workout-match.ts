import type { LibraryQuery, WorkoutKind } from '#core/contract/records/library-views.ts'
import { catalogZoneOf } from '#core/workouts/catalog-zones.ts'
import { tokenizeWorkoutSearch } from '#core/workouts/workout-search.ts'
import type { SqlRow } from '../database/sql-access.ts'
import { isTelling } from './rows-telling.ts'
import { workoutKinds } from './workout-query.ts'
import { parseStoredWorkoutSteps, zoneOf } from './workout-rows.ts'

/** What the match reads of a workout's row, and what names it. */
export const matchColumns = ['id', 'name', 'description', 'steps', 'dominant_zone', 'test']

/**
 * Whether a row that meets the query's conditions in SQL is also of the kind of training asked for, which only
 * its steps tell.
 */
export function matchesWorkoutQuery(row: SqlRow, query: LibraryQuery): boolean {
  return (
    (!query.kind || isWorkoutOfKind(row, query.kind)) &&
    tokenizeWorkoutSearch(query.search).every(
      ({ text, kind }) => !kind || isWorkoutOfKind(row, kind) || isTelling(row, text),
    )
  )
}

function isWorkoutOfKind(row: SqlRow, kind: WorkoutKind): boolean {
  const { zones, zoneName } = workoutKinds[kind]
  return row.test === null && zones.some((zone) => zone === row.dominant_zone) && zoneNameOf(row) === zoneName
}

function zoneNameOf(row: SqlRow): string | undefined {
  try {
    return catalogZoneOf({
      dominantZone: zoneOf(row.dominant_zone),
      steps: parseStoredWorkoutSteps(row.steps),
    }).name
  } catch {
    return undefined
  }
}
