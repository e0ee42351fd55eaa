import { createEmitter, type Emitter } from '#core/base/emitter.ts'
import type { Unsubscribe } from '#core/base/observable-value.ts'
import { type Scheduler, systemScheduler } from '#core/base/scheduler.ts'
import type { DriverKind } from '#core/devices/records.ts'
import { errorMessage } from '../error-message.ts'
import type { GattConnection, ServiceDescription } from '../transport/transport.ts'
import { DriverSession, type SetupScope } from './driver-session.ts'
import type { SensorEvent } from './sensor-event.ts'

export interface DriverOptions {
  readonly scheduler?: Scheduler
  /** The discovered services, when the caller has them already. */
  readonly services?: readonly ServiceDescription[]
  readonly onWarning?: (message: string) => void
}

/** The words that tell one driver's messages from another's. */
interface DriverWords {
  /** As in "A listener of the heart rate driver threw". */
  readonly driver: string
  readonly linkLost: string
}

/** What all drivers share: one profile spoken over one connection, from start to stop. */
export abstract class GattDriver {
  abstract readonly kind: DriverKind
  protected readonly connection: GattConnection
  protected readonly scheduler: Scheduler
  protected readonly session = new DriverSession()
  protected readonly words: DriverWords
  protected readonly warn: (message: string) => void
  protected linkLost = false
  readonly #services: readonly ServiceDescription[] | undefined
  readonly #events: Emitter<SensorEvent>

  constructor(connection: GattConnection, words: DriverWords, options: DriverOptions) {
    this.connection = connection
    this.words = words
    this.scheduler = options.scheduler ?? systemScheduler
    this.warn = options.onWarning ?? (() => {})
    this.#services = options.services
    this.#events = createEmitter((error) =>
      this.warn(`A listener of the ${words.driver} threw: ${errorMessage(error)}`),
    )
  }

  onEvent(listener: (event: SensorEvent) => void): Unsubscribe {
    return this.#events.on(listener)
  }

  /** A lost connection is not used again: the caller connects anew and makes a new driver. */
  async start(): Promise<void> {
    if (this.linkLost) throw new Error(this.words.linkLost)
    await this.session.ensure((scope) => this.setUp(scope))
  }

  /** Never fails; a stopped driver may be started again. */
  stop(): void {
    this.session.stop()
    this.letGo()
  }

  protected abstract setUp(scope: SetupScope): Promise<void>

  /** Clears the timers and counters that belong to a running driver. */
  protected abstract letGo(): void

  protected onLinkLost(): void {
    this.letGo()
  }

  protected emit(event: SensorEvent): void {
    if (!this.session.stopped) this.#events.emit(event)
  }

  protected async discover(scope: SetupScope): Promise<readonly ServiceDescription[]> {
    return this.#services ?? (await scope.wait(this.connection.discover()))
  }

  protected watchLink(scope: SetupScope): void {
    scope.track(
      this.connection.onDisconnected(() => {
        this.linkLost = true
        this.onLinkLost()
      }),
    )
  }
}
