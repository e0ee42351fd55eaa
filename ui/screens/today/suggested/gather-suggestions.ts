import { type Day, weekdayOf } from '#core/base/days.ts'
import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import { weekSlotOf } from '#core/schedule/usual-week.ts'
import { pastRide, type RideSuggestions, suggestRides } from '#core/workouts/suggest-rides.ts'
import type { ServicesRecord } from '#platform/services-record.ts'

type SuggestionSources = Pick<ServicesRecord, 'workouts' | 'rides' | 'week'>

const pageSize = 200
const mostWorkouts = 1000

export async function gatherSuggestions(sources: SuggestionSources, today: Day): Promise<RideSuggestions> {
  const [library, { items }] = await Promise.all([
    readLibrary(sources.workouts),
    sources.rides.list({ limit: pageSize }),
  ])
  const usualMinutes = usualMinutesOn(today, sources.week.week.get())
  return suggestRides({ today, library, rides: items.map(pastRide), usualMinutes })
}

async function readLibrary(workouts: SuggestionSources['workouts']): Promise<readonly WorkoutSummary[]> {
  const { items, total } = await workouts.list({ offset: 0, limit: pageSize })
  const pages = Math.ceil(Math.min(total, mostWorkouts) / pageSize)
  const others = Array.from({ length: Math.max(0, pages - 1) }, (_, index) =>
    workouts.list({ offset: (index + 1) * pageSize, limit: pageSize }),
  )
  return [...items, ...(await Promise.all(others)).flatMap((page) => page.items)]
}

function usualMinutesOn(day: Day, slots: readonly WeekSlot[]): number | undefined {
  const slot = weekSlotOf(slots, weekdayOf(day))
  return slot?.kind === 'off' ? undefined : slot?.minutes
}
