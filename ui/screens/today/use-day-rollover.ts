import { useEffect, useEffectEvent } from 'react'
import { atEveryMidnight } from '#core/base/at-midnight.ts'
import { type Day, localDateOf } from '#core/base/days.ts'
import { useClock } from '../../kit/hooks/use-clock.tsx'

/** Calls back whenever it is no longer that day where the rider is: at midnight, or when they come back. */
export function useDayRollover(day: Day | undefined, onNextDay: () => void): void {
  const clock = useClock()
  const check = useEffectEvent(() => {
    if (day !== undefined && localDateOf(clock.now()) !== day) onNextDay()
  })
  useEffect(() => {
    const look = () => check()
    const cancel = atEveryMidnight(clock, look)
    window.addEventListener('focus', look)
    document.addEventListener('visibilitychange', look)
    return () => {
      cancel()
      window.removeEventListener('focus', look)
      document.removeEventListener('visibilitychange', look)
    }
  }, [clock])
}
