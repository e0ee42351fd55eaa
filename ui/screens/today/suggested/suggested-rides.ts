import { type Day, weekdayOf } from '#core/base/days.ts'
import type { RideSuggestions } from '#core/contract/records/library-views.ts'
import { dayMinutes, weekSlotOf } from '#core/schedule/usual-week.ts'
import type { ServicesRecord } from '#platform/services-record.ts'

/** Chosen once, until something that they depend on changes. */
export function suggestedRides(
  { workouts, week }: Pick<ServicesRecord, 'workouts' | 'week'>,
  { today, onlyEasy }: { readonly today: Day; readonly onlyEasy: boolean },
): Promise<RideSuggestions> {
  const slot = weekSlotOf(week.week.get(), weekdayOf(today))
  return workouts.suggested(today, dayMinutes(slot), onlyEasy)
}
