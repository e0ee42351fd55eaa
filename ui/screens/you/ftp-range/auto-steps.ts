import type { Cancel, Scheduler } from '#core/base/scheduler.ts'
import { clamp } from '#core/base/statistics.ts'

interface AutoStepsState {
  readonly step: number
  /** Whether it still goes on by itself. */
  readonly auto: boolean
}

interface AutoSteps {
  get(): AutoStepsState
  subscribe(listener: () => void): () => void
  /** A step that the rider chose ends the advance for good. */
  go(step: number): void
}

/** Steps that show one after another, as long as somebody watches. */
export function createAutoSteps(options: {
  readonly count: number
  readonly start: number
  readonly auto: boolean
  readonly scheduler: Scheduler
  readonly everyMs?: number
}): AutoSteps {
  const { count, start, auto, scheduler, everyMs = 5000 } = options
  const last = count - 1
  const listeners = new Set<() => void>()
  let cancel: Cancel | undefined
  let state = at(start, auto)

  function at(wanted: number, goesOn: boolean): AutoStepsState {
    const step = clamp(wanted, 0, last)
    return { step, auto: goesOn && step < last }
  }
  function set(next: AutoStepsState): void {
    state = next
    for (const listener of [...listeners]) listener()
    arm()
  }
  function arm(): void {
    cancel?.()
    const goesOn = state.auto && listeners.size > 0
    cancel = goesOn ? scheduler.after(everyMs, () => set(at(state.step + 1, true))) : undefined
  }

  return {
    get: () => state,
    subscribe(listener) {
      listeners.add(listener)
      arm()
      return () => {
        listeners.delete(listener)
        if (listeners.size === 0) arm()
      }
    },
    go: (step) => set(at(step, false)),
  }
}
