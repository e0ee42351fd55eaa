import type { Cancel, Scheduler } from '#core/base/scheduler.ts'
import type { SpeedRange } from '#core/devices/records.ts'

export interface SpinDownScript {
  /** `timeout`: the trainer never says how it went. */
  readonly outcome: 'success' | 'timeout' | 'error'
  readonly targetSpeedKph?: SpeedRange
  readonly stopPedalingAfterMs?: number
  readonly finishAfterMs?: number
}

type State = 'idle' | 'requested' | 'stopPedaling' | 'success' | 'error'

const statusOf = { requested: 1, success: 2, error: 3, stopPedaling: 4 } as const

/** Plays a calibration by its script. */
export class SimSpinDown {
  script: SpinDownScript = { outcome: 'success' }
  readonly #tell: (status: number) => void
  #state: State = 'idle'
  #cancelTimer: Cancel | undefined

  constructor(tell: (status: number) => void) {
    this.#tell = tell
  }

  get running(): boolean {
    return this.#state === 'requested' || this.#state === 'stopPedaling'
  }

  get targetSpeedKph(): SpeedRange {
    return this.script.targetSpeedKph ?? { min: 30, max: 32 }
  }

  /** Answers the first status; the later ones are told as they come. */
  start(scheduler: Scheduler | undefined): number {
    const { outcome, stopPedalingAfterMs = 3000, finishAfterMs = 3000 } = this.script
    this.#state = 'requested'
    this.#cancelTimer = scheduler?.after(stopPedalingAfterMs, () => {
      this.#enter('stopPedaling')
      if (outcome === 'timeout') return
      this.#cancelTimer = scheduler.after(finishAfterMs, () => this.#enter(outcome))
    })
    return statusOf.requested
  }

  cancel(): void {
    this.#cancelTimer?.()
    this.#cancelTimer = undefined
    this.#state = 'idle'
  }

  #enter(state: Exclude<State, 'idle' | 'requested'>): void {
    this.#state = state
    this.#tell(statusOf[state])
  }
}
