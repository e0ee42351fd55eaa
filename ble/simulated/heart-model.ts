import { RandomDrift } from './random-drift.ts'
import type { SimPowerSource } from './sim-power-source.ts'

export interface HeartModelOptions {
  readonly restingBpm?: number
  readonly bpmPerWatt?: number
  readonly maxBpm?: number
  readonly riseSeconds?: number
  readonly fallSeconds?: number
  readonly jitterBpm?: number
  readonly random?: () => number
}

/** A heart that follows the work of the legs: it rises within half a minute and calms down more slowly. */
export class HeartModel {
  readonly #source: SimPowerSource
  readonly #options: Required<Omit<HeartModelOptions, 'random'>>
  readonly #drift: RandomDrift
  #effort: number

  constructor(source: SimPowerSource, { random, ...options }: HeartModelOptions = {}) {
    this.#source = source
    this.#options = {
      restingBpm: 62,
      bpmPerWatt: 0.38,
      maxBpm: 192,
      riseSeconds: 25,
      fallSeconds: 45,
      jitterBpm: 2,
      ...options,
    }
    this.#drift = new RandomDrift(this.#options.jitterBpm, random)
    this.#effort = this.#options.restingBpm + 20
  }

  get bpm(): number {
    return Math.round(this.#effort + this.#drift.offset)
  }

  /** One second. */
  step(): void {
    const { restingBpm, bpmPerWatt, maxBpm, riseSeconds, fallSeconds } = this.#options
    const goal = Math.min(maxBpm, restingBpm + bpmPerWatt * Math.max(0, this.#source.currentPowerWatts))
    const timeConstant = goal > this.#effort ? riseSeconds : fallSeconds
    this.#effort += (goal - this.#effort) * (1 - Math.exp(-1 / timeConstant))
    this.#drift.step(1)
  }
}
