import type { Cancel, Clock } from '#core/base/scheduler.ts'
import { rideRules } from '../ride-rules.ts'

/** Counts the seconds of a ride from the moment it starts, without drifting. */
interface SecondClock {
  start(): void
  stop(): void
}

const secondMs = 1000

export function createSecondClock(
  clock: Clock,
  /** `startedAt` is when the second that is now over began. */
  onSecond: (startedAt: number) => void,
  onOverslept: () => void,
): SecondClock {
  let nextAt = 0
  let cancel: Cancel | undefined

  function schedule(): void {
    cancel?.()
    cancel = clock.scheduler.after(nextAt - clock.now(), tick)
  }

  function tick(): void {
    if (clock.now() - nextAt > rideRules.longestLateMs) {
      stop()
      onOverslept()
      return
    }
    // a page that was busy for a moment catches up
    while (cancel && nextAt <= clock.now()) {
      nextAt += secondMs
      onSecond(nextAt - 2 * secondMs)
    }
    if (cancel) schedule()
  }

  function stop(): void {
    cancel?.()
    cancel = undefined
  }

  return {
    start() {
      stop()
      nextAt = clock.now() + secondMs
      schedule()
    },
    stop,
  }
}
