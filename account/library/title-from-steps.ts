import type { WorkoutTitleText } from '#core/contract/records/workout-records.ts'
import { workoutTitle } from '#core/training/workouts/workout-title.ts'
import type { SqlValue } from '../database/sql-access.ts'
import { parseStoredWorkoutSteps } from './workout-rows.ts'

/** As many as the library has: a search reads them all. */
const keptTitles = 2000
const titles = new Map<string, WorkoutTitleText | undefined>()

/** The title of a workout by its stored steps. Lists name the same few workouts again and again. */
export function titleFromSteps(steps: SqlValue | undefined, test?: SqlValue): WorkoutTitleText | undefined {
  if (typeof steps !== 'string' || test) return undefined
  if (titles.has(steps)) return titles.get(steps)
  if (titles.size >= keptTitles) titles.clear()
  const title = readTitle(steps)
  titles.set(steps, title)
  return title
}

function readTitle(steps: string): WorkoutTitleText | undefined {
  try {
    return workoutTitle({ steps: parseStoredWorkoutSteps(steps) })
  } catch {
    return undefined
  }
}
