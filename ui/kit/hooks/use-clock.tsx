import { createContext, type ReactNode, useContext, useEffect, useState } from 'react'
import { atEveryMidnight } from '#core/base/at-midnight.ts'
import { type Day, localDateOf } from '#core/base/days.ts'
import { type Clock, systemClock } from '#core/base/scheduler.ts'

const ClockContext = createContext<Clock>(systemClock)

export function ClockProvider(props: { readonly clock: Clock; readonly children: ReactNode }) {
  return <ClockContext value={props.clock}>{props.children}</ClockContext>
}

export function useClock(): Clock {
  return useContext(ClockContext)
}

/** Now, read again every `intervalMs` on the page's clock. */
export function useNow(intervalMs: number): number {
  const clock = useClock()
  const [now, setNow] = useState(clock.now)
  useEffect(() => clock.scheduler.every(intervalMs, () => setNow(clock.now())), [clock, intervalMs])
  return now
}

/** The rider's local day. It changes while the page stays open overnight. */
export function useToday(): Day {
  const clock = useClock()
  const [today, setToday] = useState(() => localDateOf(clock.now()))
  useEffect(() => {
    const read = () => setToday(localDateOf(clock.now()))
    read()
    return atEveryMidnight(clock, read)
  }, [clock])
  return today
}
