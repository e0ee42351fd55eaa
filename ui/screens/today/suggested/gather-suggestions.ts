import { type Day, weekdayOf } from '#core/base/days.ts'
import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import { weekSlotOf } from '#core/schedule/usual-week.ts'
import { pastRide, type RideSuggestions, suggestRides } from '#core/workouts/suggest-rides.ts'
import type { ServicesRecord } from '#platform/services-record.ts'

type SuggestionSources = Pick<ServicesRecord, 'workouts' | 'rides' | 'week'>

export async function gatherSuggestions(sources: SuggestionSources, today: Day): Promise<RideSuggestions> {
  const [library, rides] = await Promise.all([sources.workouts.all(), sources.rides.latest()])
  const usualMinutes = usualMinutesOn(today, sources.week.week.get())
  return suggestRides({ today, library, rides: rides.map(pastRide), usualMinutes })
}

function usualMinutesOn(day: Day, slots: readonly WeekSlot[]): number | undefined {
  const slot = weekSlotOf(slots, weekdayOf(day))
  return slot?.kind === 'off' ? undefined : slot?.minutes
}
