import { useEffect, useEffectEvent } from 'react'
import { type Day, localDateOf, msUntilNextDay } from '#core/base/days.ts'
import type { Cancel } from '#core/base/scheduler.ts'
import { useClock } from '../../kit/hooks/use-clock.tsx'

/** Calls back whenever it is no longer that day where the rider is: at midnight, or when they come back. */
export function useDayRollover(day: Day | undefined, onNextDay: () => void): void {
  const clock = useClock()
  const check = useEffectEvent(() => {
    if (day !== undefined && localDateOf(clock.now()) !== day) onNextDay()
  })
  useEffect(() => {
    let cancel: Cancel
    const arm = () => {
      cancel = clock.scheduler.after(msUntilNextDay(clock.now()), () => {
        check()
        arm()
      })
    }
    arm()
    const look = () => check()
    window.addEventListener('focus', look)
    document.addEventListener('visibilitychange', look)
    return () => {
      cancel()
      window.removeEventListener('focus', look)
      document.removeEventListener('visibilitychange', look)
    }
  }, [clock])
}
