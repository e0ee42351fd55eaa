import type { RevolutionData } from '../gatt/cycling-power.ts'

interface RevolutionClockOptions {
  readonly ticksPerSecond: number
  readonly revolutionModulus: number
  readonly startRevolutions?: number
  readonly startTimeSec?: number
}

/** Counts a simulated crank or wheel, and the moment of its last whole revolution. */
export class RevolutionClock {
  readonly #ticksPerSecond: number
  readonly #revolutionModulus: number
  #revolutions: number
  #clockSec: number
  #lastEventSec: number
  #phase = 0

  constructor(options: RevolutionClockOptions) {
    this.#ticksPerSecond = options.ticksPerSecond
    this.#revolutionModulus = options.revolutionModulus
    this.#revolutions = options.startRevolutions ?? 0
    this.#clockSec = options.startTimeSec ?? 0
    this.#lastEventSec = this.#clockSec
  }

  get cumulativeRevolutions(): number {
    return this.#revolutions % this.#revolutionModulus
  }

  get lastEventTicks(): number {
    return Math.round(this.#lastEventSec * this.#ticksPerSecond) % 65_536
  }

  get data(): RevolutionData {
    return { cumulativeRevolutions: this.cumulativeRevolutions, lastEventTime: this.lastEventTicks }
  }

  advance(seconds: number, revolutionsPerSecond: number): void {
    if (revolutionsPerSecond > 0) {
      const before = this.#phase
      this.#phase += revolutionsPerSecond * seconds
      const crossed = Math.floor(this.#phase) - Math.floor(before)
      if (crossed > 0) {
        this.#revolutions += crossed
        this.#lastEventSec = this.#clockSec + (Math.floor(this.#phase) - before) / revolutionsPerSecond
      }
    }
    this.#clockSec += seconds
  }
}
