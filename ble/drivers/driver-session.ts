import type { Unsubscribe } from '#core/base/observable-value.ts'
import type { CharacteristicRef, GattConnection } from '../transport/transport.ts'

export class StoppedError extends Error {
  override readonly name = 'StoppedError'

  constructor(message = 'The driver was stopped before it finished starting.') {
    super(message)
  }
}

/**
 * Runs a driver's set-up at most once at a time. A stop may come at any moment: it raises the generation, and
 * whatever a set-up of an older generation still does is undone.
 */
export class DriverSession {
  #generation = 0
  #readyGeneration = -1
  #stopped = false
  #subscriptions: Unsubscribe[] = []
  #pending: { readonly generation: number; readonly promise: Promise<void> } | undefined

  get generation(): number {
    return this.#generation
  }

  get ready(): boolean {
    return this.#readyGeneration === this.#generation
  }

  get stopped(): boolean {
    return this.#stopped
  }

  ensure(setUp: (scope: SetupScope) => Promise<void>): Promise<void> {
    this.#stopped = false
    if (this.ready) return Promise.resolve()
    if (this.#pending?.generation === this.#generation) return this.#pending.promise
    const pending = { generation: this.#generation, promise: this.#run(setUp) }
    this.#pending = pending
    const clear = () => {
      if (this.#pending === pending) this.#pending = undefined
    }
    pending.promise.then(clear, clear)
    return pending.promise
  }

  stop(): void {
    this.#generation += 1
    this.#stopped = true
    this.#dropSubscriptions()
  }

  add(unsubscribe: Unsubscribe): void {
    this.#subscriptions.push(unsubscribe)
  }

  async #run(setUp: (scope: SetupScope) => Promise<void>): Promise<void> {
    const scope = new SetupScope(this)
    try {
      await setUp(scope)
      scope.check()
      this.#readyGeneration = this.#generation
    } catch (error) {
      if (!scope.stale) this.#dropSubscriptions()
      throw error
    }
  }

  #dropSubscriptions(): void {
    const subscriptions = this.#subscriptions
    this.#subscriptions = []
    for (const unsubscribe of subscriptions) ignoreErrors(unsubscribe)
  }
}

/** All that a set-up gets of its session: each step ends it once the driver was stopped. */
export class SetupScope {
  readonly #session: DriverSession
  readonly #generation: number

  constructor(session: DriverSession) {
    this.#session = session
    this.#generation = session.generation
  }

  get stale(): boolean {
    return this.#session.generation !== this.#generation
  }

  check(): void {
    if (this.stale) throw new StoppedError()
  }

  async wait<T>(promise: Promise<T>): Promise<T> {
    const value = await promise
    this.check()
    return value
  }

  track(unsubscribe: Unsubscribe): void {
    if (this.stale) {
      ignoreErrors(unsubscribe)
      throw new StoppedError()
    }
    this.#session.add(unsubscribe)
  }

  async subscribe(
    connection: GattConnection,
    ref: CharacteristicRef,
    listener: (bytes: Uint8Array) => void,
  ): Promise<void> {
    this.track(await connection.subscribe(ref, listener))
  }
}

/** For letting go of things whose other end may be gone already. */
function ignoreErrors(run: () => void): void {
  try {
    run()
  } catch {
    // there is nothing left to let go of
  }
}
