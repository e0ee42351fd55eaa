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
  /** `startedAt` is when the second that is now over began: a date, which never goes back. */
  onSecond: (startedAt: number) => void,
  onOverslept: () => void,
  /** When the last second of a ride that goes on was over. */
  lastEndedAt = 0,
): SecondClock {
  let nextAt = 0
  let startedAt = lastEndedAt
  let cancel: Cancel | undefined

  function schedule(): void {
    cancel?.()
    cancel = clock.scheduler.after(nextAt - clock.elapsed(), tick)
  }

  function tick(): void {
    if (clock.elapsed() - nextAt > rideRules.longestLateMs) {
      stop()
      onOverslept()
      return
    }
    // a page that was busy for a moment catches up
    while (cancel && nextAt <= clock.elapsed()) {
      nextAt += secondMs
      startedAt += secondMs
      onSecond(startedAt - secondMs)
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
      nextAt = clock.elapsed() + secondMs
      startedAt = Math.max(clock.now(), startedAt)
      schedule()
    },
    stop,
  }
}
