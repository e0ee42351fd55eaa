import { useEffect, useState } from 'react'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

/** Years of rides may take longer to look through: then what is known by now is asked. */
const longestMs = 2000

/** Whether a question that shows now is the one that stays. */
export function useQuestionsKnown(): boolean {
  const areKnown = useObservableValue(usePlatform().questionsKnown)
  const { scheduler } = useClock()
  const [isLate, setLate] = useState(false)
  useEffect(
    () => (areKnown ? undefined : scheduler.after(longestMs, () => setLate(true))),
    [areKnown, scheduler],
  )
  return areKnown || isLate
}
