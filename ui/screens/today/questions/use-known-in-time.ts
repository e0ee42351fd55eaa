import { useEffect, useState } from 'react'
import { useClock } from '../../../kit/hooks/use-clock.tsx'

/** Years of rides may take longer to look through: then what is known by now is asked. */
const longestMs = 2000

/** Whether a question that shows now is the one that stays. */
export function useKnownInTime(isKnown: boolean): boolean {
  const { scheduler } = useClock()
  const [isLate, setLate] = useState(false)
  useEffect(
    () => (isKnown ? undefined : scheduler.after(longestMs, () => setLate(true))),
    [isKnown, scheduler],
  )
  return isKnown || isLate
}
