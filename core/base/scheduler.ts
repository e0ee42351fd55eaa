export type Cancel = () => void

/** Every timer of the application goes through one of these, so that tests bring their own time. */
export interface Scheduler {
  every(intervalMs: number, run: () => void): Cancel
  after(delayMs: number, run: () => void): Cancel
}

/** A scheduler together with the time it runs by. */
export interface Clock {
  /** Milliseconds since the epoch: for dates alone, as the date may be put forward or back at any time. */
  now(): number
  /** Whole milliseconds since some moment, which only ever grow: for all that is measured. */
  elapsed(): number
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

export const systemClock: Clock = {
  now: () => Date.now(),
  elapsed: () => Math.round(performance.now()),
  scheduler: systemScheduler,
}

/** A clock on which time runs faster or slower than it does. */
export function scaledClock({ factor, origin }: TimeFactor): Clock {
  checkFactor(factor)
  return {
    now: () => origin + (Date.now() - origin) * factor,
    elapsed: () => Math.round(performance.now() * factor),
    scheduler: scaledScheduler(systemScheduler, factor),
  }
}

export function scaledScheduler(base: Scheduler, factor: number): Scheduler {
  checkFactor(factor)
  return {
    every: (intervalMs, run) => base.every(intervalMs / factor, run),
    after: (delayMs, run) => base.after(delayMs / factor, run),
  }
}

function checkFactor(factor: number): void {
  if (!(Number.isFinite(factor) && factor > 0)) {
    throw new RangeError(`A time factor must be a positive number, got ${factor}.`)
  }
}
