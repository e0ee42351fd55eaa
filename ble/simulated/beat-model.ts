export interface BeatModelOptions {
  readonly settleSeconds?: number
  readonly random?: () => number
}

/** The beats that a strap reports: few and some false ones until it has settled on the skin, then every one. */
export class BeatModel {
  readonly #settleMs: number
  readonly #random: () => number
  #wornMs = 0
  #nextBeatMs: number

  constructor(bpm: number, { settleSeconds = 20, random = Math.random }: BeatModelOptions = {}) {
    this.#settleMs = settleSeconds * 1000
    this.#random = random
    this.#nextBeatMs = 60_000 / bpm
  }

  /** The intervals that one second at this heart rate brings. */
  step(bpm: number): readonly number[] {
    this.#wornMs += 1000
    const settling = this.#wornMs <= this.#settleMs
    const baseMs = 60_000 / Math.max(30, bpm)
    const intervals: number[] = []
    while (this.#nextBeatMs <= this.#wornMs) {
      const breathing = Math.sin((2 * Math.PI * this.#nextBeatMs) / 4500) * baseMs * 0.03
      const interval = baseMs + breathing + this.#random() * 20 - 10
      const chance = settling ? this.#random() : 1
      if (chance < 0.06) intervals.push(interval * 0.4)
      else if (chance >= 0.7) intervals.push(interval)
      this.#nextBeatMs += interval
    }
    return intervals
  }
}
