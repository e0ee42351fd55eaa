import { useEffect, useState } from 'react'
import type { RideSuggestions } from '#core/workouts/suggest-rides.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import type { HomeData } from '../load-home.ts'
import { gatherSuggestions } from './gather-suggestions.ts'

export type ShownSuggestions = RideSuggestions | 'loading' | 'failed'

/** Read after the day itself, which doesn't wait for the whole library. */
export function useSuggestions(home: HomeData): ShownSuggestions {
  const services = usePlatform()
  // a new rider's library is still filling when Today first looks for rides to choose from
  const { state: library } = useObservableValue(services.workouts.library)
  const [suggestions, setSuggestions] = useState<ShownSuggestions>('loading')

  // biome-ignore lint/correctness/useExhaustiveDependencies: a fuller library gives other suggestions
  useEffect(() => {
    let wanted = true
    const show = (found: ShownSuggestions) => {
      if (wanted) setSuggestions(found)
    }
    gatherSuggestions(services, home.today).then(show, (error) => {
      console.error('[ormelo:ui] could not load the rides to choose from', error)
      show('failed')
    })
    return () => {
      wanted = false
    }
  }, [services, home, library])
  return suggestions
}
