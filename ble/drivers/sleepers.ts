import type { Scheduler } from '#core/base/scheduler.ts'

/** Waits that can be cut short: whoever slept looks again at what changed. */
export interface Sleepers {
  sleep(ms: number): Promise<void>
  wakeAll(): void
}

export function createSleepers(scheduler: Scheduler): Sleepers {
  const wakers = new Set<() => void>()
  return {
    sleep: (ms) =>
      new Promise((resolve) => {
        const wake = () => {
          cancel()
          wakers.delete(wake)
          resolve()
        }
        const cancel = scheduler.after(ms, wake)
        wakers.add(wake)
      }),
    wakeAll() {
      for (const wake of [...wakers]) wake()
    },
  }
}
