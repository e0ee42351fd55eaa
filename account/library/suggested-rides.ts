import type { RideSuggestions, WorkoutSummary } from '#core/contract/records/library-views.ts'
import { pastRide, type SuggestionInput, suggestRides } from '#core/workouts/suggest-rides.ts'
import { giveWay } from '../database/give-way.ts'
import type { RideStore } from '../rides/ride-store.ts'
import type { WorkoutStore } from './workout-store.ts'

interface SuggestionSources {
  readonly workouts: Pick<WorkoutStore, 'list'>
  readonly rides: Pick<RideStore, 'list'>
}

const latestRides = 200
const pageSize = 200
const mostWorkouts = 1000

/** A few workouts for a day, chosen from the whole library. */
export async function findSuggestedRides(
  { workouts, rides }: SuggestionSources,
  request: Omit<SuggestionInput, 'library' | 'rides'>,
): Promise<RideSuggestions> {
  const { items } = await rides.list({ limit: latestRides })
  const library = await readLibrary(workouts)
  return suggestRides({ ...request, library, rides: items.map(pastRide) })
}

async function readLibrary({ list }: SuggestionSources['workouts']): Promise<readonly WorkoutSummary[]> {
  const library: WorkoutSummary[] = []
  for (let offset = 0; offset < mostWorkouts; offset += pageSize) {
    await giveWay()
    const { items, total } = await list({ offset, limit: pageSize })
    library.push(...items)
    if (offset + pageSize >= total) break
  }
  return library
}
