import { localDateOf, msUntilNextDay } from './days.ts'
import type { Cancel, Clock } from './scheduler.ts'

/** Timers stand still while the computer sleeps, and the date may be put forward: so long a new day may go unseen. */
const longestWaitMs = 30_000

/** Calls back as each day begins where the rider is, until it is cancelled. */
export function atEveryMidnight(
  { now, scheduler }: Pick<Clock, 'now' | 'scheduler'>,
  run: () => void,
): Cancel {
  let cancel: Cancel
  let day = localDateOf(now())
  const wait = () => {
    cancel = scheduler.after(Math.min(longestWaitMs, msUntilNextDay(now())), () => {
      wait()
      const today = localDateOf(now())
      if (today === day) return
      day = today
      run()
    })
  }
  wait()
  return () => cancel()
}
