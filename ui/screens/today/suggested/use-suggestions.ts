import { type Day, weekdayOf } from '#core/base/days.ts'
import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { RideSuggestions } from '#core/contract/records/library-views.ts'
import { weekSlotOf } from '#core/schedule/usual-week.ts'
import { useAnswer } from '../../../kit/hooks/use-answer.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import type { HomeData } from '../load-home.ts'

export type ShownSuggestions = RideSuggestions | 'loading' | 'failed'

/** Read after the day itself, which doesn't wait for the whole library. */
export function useSuggestions(home: HomeData): ShownSuggestions {
  const { workouts, week } = usePlatform()
  // a new rider's library is still filling when Today first looks for rides to choose from
  const { state: library } = useObservableValue(workouts.library)
  const usualMinutes = usualMinutesOn(home.today, useObservableValue(week.week))
  const suggestions = useAnswer<ShownSuggestions>(() => workouts.suggested(home.today, usualMinutes), {
    failure: 'could not load the rides to choose from',
    otherwise: 'failed',
    occasions: [home, library, usualMinutes],
  })
  return suggestions ?? 'loading'
}

function usualMinutesOn(day: Day, slots: readonly WeekSlot[]): number | undefined {
  const slot = weekSlotOf(slots, weekdayOf(day))
  return slot?.kind === 'off' ? undefined : slot?.minutes
}
