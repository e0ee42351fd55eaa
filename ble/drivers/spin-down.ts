import type { Cancel, Scheduler } from '#core/base/scheduler.ts'
import type { SpeedRange, SpinDownProgress } from '#core/devices/records.ts'
import { deferred } from '../deferred.ts'
import { errorMessage } from '../error-message.ts'
import { FtmsResult, ftmsRequests, ftmsResultText } from '../gatt/ftms-control-point.ts'
import { parseSpinDownTargetSpeed, type SpinDownStatus } from '../gatt/ftms-status.ts'
import {
  type ControlPointClient,
  ControlPointClosedError,
  ControlPointTimeoutError,
} from './control-point-client.ts'

interface SpinDownOptions {
  readonly scheduler: Scheduler
  readonly client: ControlPointClient
  readonly timeoutMs: number
  readonly onProgress: (progress: SpinDownProgress) => void
  /** The trainer refused because this side has no control of it. */
  readonly onControlLost: () => void
  readonly warn: (message: string) => void
}

export const noSpinDown =
  'This trainer doesn’t offer spin-down calibration over Bluetooth. Use the manufacturer’s app to calibrate it.'
export const controlLostInSpinDown = 'The app lost control of the trainer during calibration. Try again.'

/**
 * One calibration, from the request to its end. The answer to the request and the trainer's own statuses come in
 * any order.
 */
export class SpinDown {
  readonly #options: SpinDownOptions
  readonly #outcome = deferred<void>()
  readonly #cancelTimer: Cancel
  #ended = false
  #accepted = false
  #targetSpeedKph: SpeedRange | undefined
  #reported: 'nothing' | 'requested' | 'withSpeed' = 'nothing'

  constructor(options: SpinDownOptions) {
    this.#options = options
    this.#cancelTimer = options.scheduler.after(options.timeoutMs, () => {
      const minutes = Math.max(1, Math.round(options.timeoutMs / 60_000))
      const words = `${minutes} ${minutes === 1 ? 'minute' : 'minutes'}`
      this.abort(`Calibration did not finish within ${words}. Warm up, then try again.`)
    })
  }

  get ended(): boolean {
    return this.#ended
  }

  run(): Promise<void> {
    void this.#request()
    return this.#outcome.promise
  }

  follow(status: SpinDownStatus, targetSpeedKph: SpeedRange | undefined): void {
    if (this.#ended) return
    this.#targetSpeedKph = targetSpeedKph ?? this.#targetSpeedKph
    if (status !== 'requested' || this.#accepted) this.#reportRequested()
    if (status === 'stopPedaling') this.#report({ state: 'stopPedaling' })
    if (status === 'success') {
      this.#end()
      this.#report({ state: 'success' })
      this.#outcome.resolve()
    }
    if (status === 'error') {
      this.fail(
        'The trainer reported that calibration failed. Warm up for a few minutes, then try again, and stop pedalling as soon as it asks you to.',
      )
    }
  }

  fail(reason: string): void {
    if (this.#ended) return
    this.#end()
    this.#report({ state: 'error', reason })
    this.#outcome.reject(new Error(reason))
  }

  /** Fails and tells the trainer, without waiting for it. */
  abort(reason: string): void {
    if (this.#ended) return
    this.fail(reason)
    void this.#tellTrainer()
  }

  async #request(): Promise<void> {
    try {
      const { result, parameters } = await this.#options.client.send(ftmsRequests.spinDownStart)
      if (this.#ended) return
      if (result === FtmsResult.Success) {
        this.#accepted = true
        this.#targetSpeedKph = parseSpinDownTargetSpeed(parameters) ?? this.#targetSpeedKph
        this.#reportRequested()
      } else if (result === FtmsResult.ControlNotPermitted) {
        this.fail(controlLostInSpinDown)
        this.#options.onControlLost()
      } else if (result === FtmsResult.NotSupported) {
        this.fail(noSpinDown)
      } else {
        this.fail(
          `The trainer could not start calibration (${ftmsResultText(result)}). Make sure it is awake, then try again.`,
        )
      }
    } catch (error) {
      this.fail(requestFailure(error))
    }
  }

  async #tellTrainer(): Promise<void> {
    const { client, warn } = this.#options
    try {
      const { result } = await client.send(ftmsRequests.spinDownIgnore)
      if (result !== FtmsResult.Success) {
        warn(`Spin-down abort was not accepted: ${ftmsResultText(result)}`)
      }
    } catch (error) {
      if (error instanceof ControlPointClosedError) return
      warn(`Could not tell the trainer to abort calibration: ${errorMessage(error)}`)
    }
  }

  #end(): void {
    this.#ended = true
    this.#cancelTimer()
  }

  /** Once, and once more when the speed to reach becomes known later. */
  #reportRequested(): void {
    const speed = this.#targetSpeedKph
    const now = speed ? 'withSpeed' : 'requested'
    if (this.#reported === 'withSpeed' || this.#reported === now) return
    this.#reported = now
    this.#report({ state: 'requested', ...(speed ? { targetSpeedKph: speed } : {}) })
  }

  #report(progress: SpinDownProgress): void {
    try {
      this.#options.onProgress(progress)
    } catch (error) {
      this.#options.warn(`A spin-down progress callback threw: ${errorMessage(error)}`)
    }
  }
}

function requestFailure(error: unknown): string {
  if (error instanceof ControlPointClosedError) {
    return 'Calibration stopped because the Bluetooth connection was lost.'
  }
  if (error instanceof ControlPointTimeoutError) {
    return 'The trainer did not respond to the calibration request. Check that it is awake and try again.'
  }
  return `Calibration could not start: ${errorMessage(error)}`
}
