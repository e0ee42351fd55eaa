import type { Cancel, Scheduler } from '#core/base/scheduler.ts'
import { errorMessage } from '../error-message.ts'
import { ControlReleasedError } from './trainer-errors.ts'

interface ControlRecoveryOptions {
  readonly scheduler: Scheduler
  readonly delaysMs: readonly number[]
  readonly sleep: (ms: number) => Promise<void>
  readonly acquire: () => Promise<void>
  readonly warn: (message: string) => void
  /** Called when there is nothing more to try, however it went. */
  readonly onEnd: () => void
}

const maxEpisodes = 6
const episodeMs = 60_000

/** Wins control back after the trainer dropped it, but gives way to a trainer that keeps taking it. */
export class ControlRecovery {
  readonly #options: ControlRecoveryOptions
  readonly #episodes = new Set<Cancel>()
  #running = false

  constructor(options: ControlRecoveryOptions) {
    this.#options = options
  }

  get isRunning(): boolean {
    return this.#running
  }

  /** `isOver` says that control is back or no longer wanted. */
  async run(isOver: () => boolean): Promise<void> {
    if (this.#running) return
    const { warn, onEnd } = this.#options
    if (this.#episodes.size >= maxEpisodes) {
      warn('The trainer keeps taking control back; not re-requesting it again for a while.')
      onEnd()
      return
    }
    this.#countEpisode()
    this.#running = true
    await this.#tryInTurn(isOver)
    this.#running = false
    onEnd()
  }

  reset(): void {
    for (const cancel of this.#episodes) cancel()
    this.#episodes.clear()
  }

  #countEpisode(): void {
    const cancel = this.#options.scheduler.after(episodeMs, () => this.#episodes.delete(cancel))
    this.#episodes.add(cancel)
  }

  async #tryInTurn(isOver: () => boolean): Promise<void> {
    const { delaysMs, sleep, acquire, warn } = this.#options
    for (const [index, delayMs] of delaysMs.entries()) {
      if (delayMs > 0) await sleep(delayMs)
      if (isOver()) return
      try {
        await acquire()
        return
      } catch (error) {
        if (error instanceof ControlReleasedError) return
        warn(`Regaining control of the trainer failed (attempt ${index + 1}): ${errorMessage(error)}`)
      }
    }
    warn('Gave up regaining control of the trainer; the next command will try again.')
  }
}
