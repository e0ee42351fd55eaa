import type { Cancel, Scheduler } from '#core/base/scheduler.ts'

/** Remembers for a while what was sent last, so that the same is not sent again and again. */
export class RepeatGuard {
  readonly #scheduler: Scheduler
  readonly #windowMs: number
  #signature: string | undefined
  #cancelTimer: Cancel | undefined

  constructor(scheduler: Scheduler, windowMs: number) {
    this.#scheduler = scheduler
    this.#windowMs = windowMs
  }

  isDuplicate(signature: string): boolean {
    return this.#windowMs > 0 && this.#signature === signature
  }

  mark(signature: string): void {
    this.#cancelTimer?.()
    this.#signature = signature
    this.#cancelTimer = this.#scheduler.after(this.#windowMs, () => this.reset())
  }

  reset(): void {
    this.#cancelTimer?.()
    this.#cancelTimer = undefined
    this.#signature = undefined
  }
}
