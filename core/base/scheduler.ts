export type Cancel = () => void

/** Every timer of the application goes through one of these, so that tests bring their own time. */
export interface Scheduler {
  every(intervalMs: number, run: () => void): Cancel
  after(delayMs: number, run: () => void): Cancel
}

/** A scheduler together with the time it runs by. */
export interface Clock {
  now(): number
  readonly scheduler: Scheduler
}

export interface TimeFactor {
  readonly factor: number
  /** Milliseconds since the epoch at which the scaled clock and the real one agree. */
  readonly origin: number
}

export const systemScheduler: Scheduler = {
  every(intervalMs, run) {
    if (!(Number.isFinite(intervalMs) && intervalMs > 0)) {
      throw new RangeError(`An interval must be a positive number of milliseconds, got ${intervalMs}.`)
    }
    const timer = setInterval(run, intervalMs)
    return () => clearInterval(timer)
  },
  after(delayMs, run) {
    const timer = setTimeout(run, delayMs)
    return () => clearTimeout(timer)
  },
}

export const systemClock: Clock = { now: () => Date.now(), scheduler: systemScheduler }

export function scaledScheduler(base: Scheduler, factor: number): Scheduler {
  checkFactor(factor)
  return {
    every: (intervalMs, run) => base.every(intervalMs / factor, run),
    after: (delayMs, run) => base.after(delayMs / factor, run),
  }
}

export function scaledNow(factor: number, origin: number): () => number {
  checkFactor(factor)
  return () => origin + (Date.now() - origin) * factor
}

function checkFactor(factor: number): void {
  if (!(Number.isFinite(factor) && factor > 0)) {
    throw new RangeError(`A time factor must be a positive number, got ${factor}.`)
  }
}
