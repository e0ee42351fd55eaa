import type { Cancel, Clock } from '#core/base/scheduler.ts'

interface Throttled {
  /** Runs at once, or as soon as the last run is long enough ago. */
  poke(): void
  /** Runs now when a run is due, and forgets what waits. */
  flush(): void
  /** Forgets what waits. */
  cancel(): void
}

/** Screens read much anew when they are told of a change: during long work they are told now and then. */
export function throttled(run: () => void, intervalMs: number, clock: Clock): Throttled {
  let lastAt = Number.NEGATIVE_INFINITY
  let cancel: Cancel | undefined
  const runNow = () => {
    cancel = undefined
    lastAt = clock.now()
    run()
  }
  return {
    poke() {
      if (cancel) return
      const waitMs = lastAt + intervalMs - clock.now()
      if (waitMs <= 0) runNow()
      else cancel = clock.scheduler.after(Math.min(waitMs, intervalMs), runNow)
    },
    flush() {
      if (!cancel) return
      cancel()
      runNow()
    },
    cancel() {
      cancel?.()
      cancel = undefined
    },
  }
}
