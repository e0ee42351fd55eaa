import { useEffect, useState } from 'react'
import { useClock } from '../../../kit/hooks/use-clock.tsx'

/** A question that comes first may be found a moment after one that then gives way. */
const settledMs = 700

/** Whether something has been the same for a moment; from then on it always counts as settled. */
export function useSettled(key: string | undefined): boolean {
  const { scheduler } = useClock()
  const [isSettled, setSettled] = useState(false)
  useEffect(
    () => (key === undefined || isSettled ? undefined : scheduler.after(settledMs, () => setSettled(true))),
    [key, isSettled, scheduler],
  )
  return isSettled
}
