import type { Scheduler } from '#core/base/scheduler.ts'
import { withTimeout } from '../gatt/timed-reads.ts'
import type { AdapterLibrary } from './adapter-library.ts'
import { type AdapterLog, toError } from './adapter-log.ts'

interface LibraryScanOptions {
  readonly library: AdapterLibrary
  readonly scheduler: Scheduler
  readonly log: AdapterLog
}

const longestStopMs = 2000

/** The library's one scan, kept running for all who need it. */
export class LibraryScan {
  readonly #options: LibraryScanOptions
  #wanted: readonly string[] | undefined
  #started: readonly string[] | undefined
  /** Linux ends the scan at each connect. It may say so once too often, so the scan may be running all the same. */
  #mayHaveEnded = false
  #isHeld = false
  #isStopping = false

  constructor(options: LibraryScanOptions) {
    this.#options = options
    options.library.on('scanStop', this.#followStop)
  }

  /**
   * Scans for these services, or for every device when there are none. Without a list nobody needs the scan. While it
   * is held, it is not started: a connect is under way, which Linux would have to give up for it.
   */
  keep(services: readonly string[] | undefined, { isHeld }: { readonly isHeld: boolean }): void {
    this.#wanted = services
    this.#isHeld = isHeld
    this.#adjust()
  }

  /** The adapter went down, and the scan with it. */
  forget(): void {
    this.#wanted = undefined
    this.#started = undefined
    this.#isStopping = false
  }

  dispose(): void {
    this.#options.library.removeListener('scanStop', this.#followStop)
  }

  readonly #followStop = (): void => {
    this.#mayHaveEnded = true
  }

  #adjust(): void {
    if (this.#isStopping) return
    if (this.#wanted) this.#start(this.#wanted)
    else if (this.#started) void this.#stop()
  }

  #start(services: readonly string[]): void {
    const isRunning = this.#started?.join() === services.join() && !this.#mayHaveEnded
    if (isRunning || this.#isHeld) return
    this.#started = services
    this.#mayHaveEnded = false
    const { library, log } = this.#options
    const started = async () => library.startScanningAsync(services, true)
    started().catch((error: unknown) => {
      this.#mayHaveEnded = true
      log('error', `start scanning failed: ${toError(error).message}`)
    })
  }

  /** Whoever needs the scan meanwhile gets a new one: the library would take the old one for running still. */
  async #stop(): Promise<void> {
    const { library, scheduler, log } = this.#options
    this.#started = undefined
    this.#isStopping = true
    const stopped = async () => library.stopScanningAsync()
    try {
      await withTimeout(scheduler, stopped(), longestStopMs, 'no answer')
    } catch (error) {
      log('error', `stop scanning failed: ${toError(error).message}`)
    }
    if (!this.#isStopping) return
    this.#isStopping = false
    this.#adjust()
  }
}
