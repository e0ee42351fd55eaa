import { type Cancel, type Scheduler, systemScheduler } from '#core/base/scheduler.ts'
import { type Deferred, deferred } from '../deferred.ts'
import { errorMessage } from '../error-message.ts'
import { ParseError } from '../gatt/byte-reader.ts'
import {
  type ControlPointResponse,
  ftmsOpcodeName,
  parseControlPointResponse,
} from '../gatt/ftms-control-point.ts'

export class ControlPointTimeoutError extends Error {
  override readonly name = 'ControlPointTimeoutError'
  readonly opcode: number

  constructor(opcode: number, timeoutMs: number) {
    super(`The trainer did not answer ${ftmsOpcodeName(opcode)} within ${Math.round(timeoutMs / 1000)} s.`)
    this.opcode = opcode
  }
}

export class ControlPointSupersededError extends Error {
  override readonly name = 'ControlPointSupersededError'

  constructor() {
    super('The command was replaced by a newer one before it was sent.')
  }
}

export class ControlPointClosedError extends Error {
  override readonly name = 'ControlPointClosedError'

  constructor(message = 'The Bluetooth connection to the trainer was closed.') {
    super(message)
  }
}

interface ControlPointClientOptions {
  readonly scheduler?: Scheduler
  readonly write: (bytes: Uint8Array) => Promise<void>
  readonly timeoutMs?: number
  readonly retries?: number
  readonly onWarning?: (message: string) => void
}

interface SendOptions {
  /** May be written again when no answer came. */
  readonly idempotent?: boolean
  /** A newer request of the same key takes the place of one that still waits. */
  readonly coalesceKey?: string
  readonly supersedes?: readonly string[]
}

interface Entry extends Deferred<ControlPointResponse> {
  readonly bytes: Uint8Array
  readonly opcode: number
  readonly key: string | undefined
  attemptsLeft: number
}

interface InFlight {
  readonly entry: Entry
  readonly cancelTimer: Cancel
}

/**
 * A trainer answers each write with an indication of its own. This makes request and answer of the two, one
 * request at a time.
 */
export class ControlPointClient {
  readonly #scheduler: Scheduler
  readonly #write: (bytes: Uint8Array) => Promise<void>
  readonly #timeoutMs: number
  readonly #retries: number
  readonly #warn: (message: string) => void
  #queue: Entry[] = []
  #inFlight: InFlight | undefined
  #idleWaiters: (() => void)[] = []
  #closedWith: Error | undefined

  constructor(options: ControlPointClientOptions) {
    this.#scheduler = options.scheduler ?? systemScheduler
    this.#write = options.write
    this.#timeoutMs = options.timeoutMs ?? 5000
    this.#retries = options.retries ?? 1
    this.#warn = options.onWarning ?? (() => {})
  }

  get pending(): number {
    return this.#queue.length + (this.#inFlight ? 1 : 0)
  }

  send(bytes: Uint8Array, options: SendOptions = {}): Promise<ControlPointResponse> {
    if (this.#closedWith) return Promise.reject(this.#closedWith)
    const opcode = bytes[0]
    if (opcode === undefined) return Promise.reject(new RangeError('Empty control point request'))
    const { idempotent = false, coalesceKey, supersedes = [] } = options
    this.dropQueued(
      coalesceKey === undefined ? supersedes : [coalesceKey, ...supersedes],
      new ControlPointSupersededError(),
    )
    const entry: Entry = {
      ...deferred<ControlPointResponse>(),
      bytes: bytes.slice(),
      opcode,
      key: coalesceKey,
      attemptsLeft: idempotent ? this.#retries : 0,
    }
    this.#queue.push(entry)
    this.#pump()
    return entry.promise
  }

  handleIndication(bytes: Uint8Array): void {
    const response = this.#parse(bytes)
    if (!response) return
    const entry = this.#inFlight?.entry
    if (entry?.opcode !== response.requestOpcode) {
      const request = ftmsOpcodeName(response.requestOpcode)
      this.#warn(`Ignoring control point response for ${request}: nothing matching is in flight`)
      return
    }
    this.#finish(() => entry.resolve(response))
  }

  dropQueued(keys: readonly string[], error: Error): void {
    const dropped = this.#queue.filter(({ key }) => key !== undefined && keys.includes(key))
    if (dropped.length === 0) return
    this.#queue = this.#queue.filter((entry) => !dropped.includes(entry))
    for (const entry of dropped) entry.reject(error)
    this.#wakeIdleWaiters()
  }

  whenIdle(): Promise<void> {
    if (this.pending === 0) return Promise.resolve()
    return new Promise((resolve) => this.#idleWaiters.push(resolve))
  }

  close(error: Error = new ControlPointClosedError()): void {
    if (this.#closedWith) return
    this.#closedWith = error
    const entries = [...(this.#inFlight ? [this.#inFlight.entry] : []), ...this.#queue]
    this.#inFlight?.cancelTimer()
    this.#inFlight = undefined
    this.#queue = []
    for (const entry of entries) entry.reject(error)
    this.#wakeIdleWaiters()
  }

  #parse(bytes: Uint8Array): ControlPointResponse | undefined {
    try {
      return parseControlPointResponse(bytes)
    } catch (error) {
      if (!(error instanceof ParseError)) throw error
      this.#warn(`Ignoring malformed control point indication: ${error.message}`)
      return undefined
    }
  }

  #pump(): void {
    if (this.#inFlight || this.#closedWith) return
    const entry = this.#queue.shift()
    if (entry) this.#dispatch(entry)
  }

  #dispatch(entry: Entry): void {
    const flight: InFlight = {
      entry,
      cancelTimer: this.#scheduler.after(this.#timeoutMs, () => this.#timeOut(flight)),
    }
    this.#inFlight = flight
    const written = async () => this.#write(entry.bytes.slice())
    written().catch((error: unknown) => {
      if (this.#inFlight !== flight) return
      this.#finish(() => entry.reject(error instanceof Error ? error : new Error(errorMessage(error))))
    })
  }

  #timeOut(flight: InFlight): void {
    if (this.#inFlight !== flight) return
    const { entry } = flight
    if (entry.attemptsLeft > 0) {
      entry.attemptsLeft -= 1
      this.#warn(`No answer to ${ftmsOpcodeName(entry.opcode)}; trying again`)
      this.#dispatch(entry)
      return
    }
    this.#finish(() => entry.reject(new ControlPointTimeoutError(entry.opcode, this.#timeoutMs)))
  }

  #finish(settle: () => void): void {
    this.#inFlight?.cancelTimer()
    this.#inFlight = undefined
    settle()
    this.#pump()
    this.#wakeIdleWaiters()
  }

  #wakeIdleWaiters(): void {
    if (this.pending > 0) return
    const waiters = this.#idleWaiters
    this.#idleWaiters = []
    for (const wake of waiters) wake()
  }
}
