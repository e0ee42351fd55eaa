import { msUntilNextDay } from './days.ts'
import type { Cancel, Clock } from './scheduler.ts'

/** Calls back as each day begins where the rider is, until it is cancelled. */
export function atEveryMidnight({ now, scheduler }: Clock, run: () => void): Cancel {
  let cancel: Cancel
  const arm = () => {
    cancel = scheduler.after(msUntilNextDay(now()), () => {
      arm()
      run()
    })
  }
  arm()
  return () => cancel()
}
