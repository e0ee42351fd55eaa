import { clamp } from '#core/base/statistics.ts'

/** An offset that wanders slowly within its amplitude, with a little jitter on top. */
export class RandomDrift {
  readonly #amplitude: number
  readonly #random: () => number
  #drift = 0
  #current = 0

  constructor(amplitude: number, random: () => number = Math.random) {
    this.#amplitude = amplitude
    this.#random = random
  }

  get offset(): number {
    return this.#current
  }

  step(seconds: number): number {
    if (this.#amplitude <= 0 || seconds <= 0) return this.#current
    const decay = Math.exp(-seconds / 2)
    const widest = 0.7 * this.#amplitude
    const wandered = this.#drift * decay + this.#uniform() * this.#amplitude * (1 - decay) * 3
    this.#drift = clamp(wandered, -widest, widest)
    this.#current = this.#drift + this.#uniform() * this.#amplitude * 0.3
    return this.#current
  }

  reset(): void {
    this.#drift = 0
    this.#current = 0
  }

  #uniform(): number {
    return this.#random() * 2 - 1
  }
}
