import type { Cancel, Scheduler } from '#core/base/scheduler.ts'
import type { RevolutionData } from '../gatt/cycling-power.ts'

interface RevolutionRateOptions {
  readonly scheduler: Scheduler
  readonly ticksPerSecond: number
  /** Where the count of revolutions wraps. */
  readonly revolutionModulus: number
  /** Revolutions per second above which a reading cannot be true. */
  readonly maxRate?: number
  readonly timeoutMs?: number
  readonly onRate: (revolutionsPerSecond: number) => void
}

const eventTimeModulus = 65_536

/** Turns the counts that sensors send into a rate, and into one 0 when the counting stops. */
export class RevolutionRateTracker {
  readonly #options: RevolutionRateOptions
  readonly #timeoutMs: number
  #baseline: RevolutionData | undefined
  /** The last reading before the rate fell to 0: sensors go on repeating it. */
  #stalled: RevolutionData | undefined
  #cancelTimer: Cancel | undefined

  constructor(options: RevolutionRateOptions) {
    this.#options = options
    this.#timeoutMs = options.timeoutMs ?? 3000
  }

  update(sample: RevolutionData): void {
    const { ticksPerSecond, revolutionModulus, maxRate = Number.POSITIVE_INFINITY, onRate } = this.#options
    const baseline = this.#baseline
    if (!baseline) {
      if (this.#stalled && isSame(sample, this.#stalled)) return
      this.#stalled = undefined
      this.#rebase(sample)
      return
    }
    const revolutions = positiveMod(
      sample.cumulativeRevolutions - baseline.cumulativeRevolutions,
      revolutionModulus,
    )
    const ticks = positiveMod(sample.lastEventTime - baseline.lastEventTime, eventTimeModulus)
    if (revolutions === 0 || ticks === 0) return
    const seconds = ticks / ticksPerSecond
    const rate = revolutions / seconds
    const implausible =
      revolutions > revolutionModulus / 2 || seconds * 1000 > this.#timeoutMs || rate > maxRate
    this.#rebase(sample)
    if (!implausible) onRate(rate)
  }

  reset(): void {
    this.#cancelTimer?.()
    this.#cancelTimer = undefined
    this.#baseline = undefined
    this.#stalled = undefined
  }

  #rebase(sample: RevolutionData): void {
    this.#baseline = sample
    this.#cancelTimer?.()
    this.#cancelTimer = this.#options.scheduler.after(this.#timeoutMs, () => {
      this.#cancelTimer = undefined
      this.#stalled = this.#baseline
      this.#baseline = undefined
      this.#options.onRate(0)
    })
  }
}

interface CadenceTrackerOptions {
  readonly scheduler: Scheduler
  readonly ticksPerSecond?: number
  readonly maxRpm?: number
  readonly timeoutMs?: number
  readonly onRpm: (rpm: number) => void
}

export class CadenceTracker extends RevolutionRateTracker {
  constructor({ scheduler, ticksPerSecond = 1024, maxRpm = 300, timeoutMs, onRpm }: CadenceTrackerOptions) {
    super({
      scheduler,
      ticksPerSecond,
      revolutionModulus: 65_536,
      maxRate: maxRpm / 60,
      ...(timeoutMs === undefined ? {} : { timeoutMs }),
      onRate: (rate) => onRpm(rate * 60),
    })
  }
}

function isSame(a: RevolutionData, b: RevolutionData): boolean {
  return a.cumulativeRevolutions === b.cumulativeRevolutions && a.lastEventTime === b.lastEventTime
}

/** The remainder that never is negative: how far a counter came that wraps. */
function positiveMod(value: number, modulus: number): number {
  return ((value % modulus) + modulus) % modulus
}
