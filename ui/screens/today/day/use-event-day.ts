import type { Day } from '#core/base/days.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

/** The day of the event that the rider trains for, unless it has passed. */
export function useEventDay(today: Day): Day | undefined {
  const { main } = useObservableValue(usePlatform().goals.year)
  return main?.kind === 'event' && main.date && main.date >= today ? main.date : undefined
}
