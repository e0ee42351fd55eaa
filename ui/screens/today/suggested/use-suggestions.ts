import type { RideSuggestions } from '#core/contract/records/library-views.ts'
import { useAnswer } from '../../../kit/hooks/use-answer.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import type { HomeData } from '../load-home.ts'
import { suggestedRides } from './suggested-rides.ts'

export type ShownSuggestions = RideSuggestions | 'loading' | 'failed'

/** Read after the day itself, which doesn't wait for the whole library. */
export function useSuggestions(home: HomeData): ShownSuggestions {
  const services = usePlatform()
  // a new rider's library is still filling when Today first looks for rides to choose from
  const { state: library } = useObservableValue(services.workouts.library)
  const week = useObservableValue(services.week.week)
  const suggestions = useAnswer<ShownSuggestions>(() => suggestedRides(services, home), {
    failure: 'could not load the rides to choose from',
    otherwise: 'failed',
    occasions: [home, library, week],
  })
  return suggestions ?? home.suggestions ?? 'loading'
}
