import type { WorkoutTitleText } from '#core/contract/records/workout-records.ts'
import { workoutTitle } from '#core/training/workouts/workout-title.ts'
import { giveWay } from '../database/give-way.ts'
import type { SqlRow, SqlValue } from '../database/sql-access.ts'
import { parseStoredWorkoutSteps } from './workout-rows.ts'

/** As many as the library has: a search reads them all. */
const keptTitles = 2000
const titlesAtOnce = 50
const titles = new Map<string, WorkoutTitleText | undefined>()

/** The title of a workout by its stored steps. Lists name the same few workouts again and again. */
export function titleFromSteps(steps: SqlValue | undefined, test?: SqlValue): WorkoutTitleText | undefined {
  if (typeof steps !== 'string' || test === 'ramp' || test === 'heart') return undefined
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

/** Those of the rows, each with a workout's steps and test, in whose title a text stands: `8 × 45 s` for `8x45`. */
export async function rowsTitled(rows: readonly SqlRow[], text: string): Promise<readonly SqlRow[]> {
  const searched = comparable(text)
  const found: SqlRow[] = []
  for (let start = 0; start < rows.length; start += titlesAtOnce) {
    if (start > 0) await giveWay()
    const slice = rows.slice(start, start + titlesAtOnce)
    found.push(
      ...slice.filter(({ steps, test }) =>
        comparable(titleFromSteps(steps, test)?.full ?? '').includes(searched),
      ),
    )
  }
  return found
}

/** No keyboard has the sign between a count and a length. */
function comparable(text: string): string {
  return text.toLowerCase().replace(/(\d)\s*[x×]\s*/g, '$1×')
}
