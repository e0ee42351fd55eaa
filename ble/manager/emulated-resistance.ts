import type { Cancel, Scheduler } from '#core/base/scheduler.ts'
import { clamp } from '#core/base/statistics.ts'
import type { SteppedRange } from '#core/devices/records.ts'
import { wattsPerLevelAndRpm } from '#core/training/gears.ts'

interface EmulatedResistanceOptions {
  readonly scheduler: Scheduler
  readonly level: number
  readonly watts: number
  /** What the level asks of the rider now; nothing without a trainer. */
  readonly wantedWatts: (level: number) => number | undefined
  readonly send: (watts: number) => Promise<void>
  readonly onSent: () => void
  readonly onError: (error: unknown) => void
}

export const maxEmulatedLevel = 25
const tickMs = 1000
const leastChangeWatts = 3
const resendMs = 30_000

export function emulatedWatts(level: number, cadenceRpm = 0, range?: SteppedRange): number {
  const pedals = Number.isFinite(cadenceRpm) && cadenceRpm > 0
  const watts = pedals ? Math.round(level * wattsPerLevelAndRpm * cadenceRpm) : 0
  return range ? clamp(watts, range.min, range.max) : watts
}

/** A power target that follows the cadence as a resistance level would, on a trainer that holds power only. */
export class EmulatedResistance {
  readonly level: number
  readonly stop: Cancel
  readonly #options: EmulatedResistanceOptions
  #watts: number
  #sinceSentMs = 0
  #stopped = false

  constructor(options: EmulatedResistanceOptions) {
    this.#options = options
    this.level = options.level
    this.#watts = options.watts
    const cancel = options.scheduler.every(tickMs, () => void this.#tick())
    this.stop = () => {
      this.#stopped = true
      cancel()
    }
  }

  get watts(): number {
    return this.#watts
  }

  /** The power was sent by someone else, to a trainer that came back. */
  restored(watts: number): void {
    this.#watts = watts
    this.#sinceSentMs = 0
  }

  async #tick(): Promise<void> {
    const { level, wantedWatts, send, onSent, onError } = this.#options
    this.#sinceSentMs += tickMs
    const watts = wantedWatts(level)
    if (watts === undefined) return
    if (Math.abs(watts - this.#watts) < leastChangeWatts && this.#sinceSentMs < resendMs) return
    try {
      await send(watts)
      if (this.#stopped) return
      this.restored(watts)
      onSent()
    } catch (error) {
      onError(error)
    }
  }
}
