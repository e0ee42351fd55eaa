import type { ZeroOffsetResult } from '#core/devices/records.ts'
import { GattUuid } from '#core/devices/uuids.ts'
import { type Deferred, deferred } from '../deferred.ts'
import { errorMessage } from '../error-message.ts'
import { parseOrWarn } from '../gatt/byte-reader.ts'
import { charRef, findService, hasCharacteristic } from '../gatt/characteristics.ts'
import {
  CpsOpcode,
  CpsResult,
  parseCpsControlPointResponse,
  parseCyclingPowerMeasurement,
} from '../gatt/cycling-power.ts'
import { withTimeout } from '../gatt/timed-reads.ts'
import type { GattConnection, ServiceDescription } from '../transport/transport.ts'
import type { SetupScope } from './driver-session.ts'
import { type DriverOptions, GattDriver } from './gatt-driver.ts'
import { CadenceTracker } from './revolution-rate.ts'

interface CyclingPowerDriverOptions extends DriverOptions {
  readonly cadenceTimeoutMs?: number
  readonly zeroOffsetTimeoutMs?: number
}

const words = {
  driver: 'power meter driver',
  linkLost: 'The Bluetooth connection to the power meter was lost.',
}

const notZeroable = 'This power meter can’t be zeroed from the app. Use its manufacturer’s app instead.'

const noAnswer = 'The power meter didn’t answer. Wake it by turning the crank once, then try zeroing again.'

const zeroFailures: ReadonlyMap<number, string> = new Map([
  [
    CpsResult.NotSupported,
    'This power meter doesn’t support zeroing from the app. Use its manufacturer’s app instead.',
  ],
  [CpsResult.InvalidParameter, 'The power meter rejected the zero command.'],
])
const zeroFailed =
  'The power meter couldn’t zero itself. Make sure nothing is pushing on the pedals and the crank is still, then try again.'

const controlPoint = charRef(GattUuid.CyclingPower, GattUuid.CyclingPowerControlPoint)

export class CyclingPowerDriver extends GattDriver {
  readonly kind = 'cps'
  readonly #crank: CadenceTracker
  readonly #zeroOffsetTimeoutMs: number
  #hasControlPoint: boolean
  #controlPointOpen = false
  #zero: Deferred<ZeroOffsetResult> | undefined

  constructor(connection: GattConnection, options: CyclingPowerDriverOptions = {}) {
    super(connection, words, options)
    this.#zeroOffsetTimeoutMs = options.zeroOffsetTimeoutMs ?? 15_000
    this.#hasControlPoint = offersControlPoint(options.services ?? [])
    this.#crank = new CadenceTracker({
      scheduler: this.scheduler,
      ...(options.cadenceTimeoutMs === undefined ? {} : { timeoutMs: options.cadenceTimeoutMs }),
      onRpm: (rpm) => this.emit({ type: 'cadence', source: 'cps', rpm }),
    })
  }

  /** Before the set-up, whether there is anything to ask; afterwards, whether the meter listens. */
  get canZeroOffset(): boolean {
    return this.#hasControlPoint && (!this.session.ready || this.#controlPointOpen)
  }

  zeroOffset(): Promise<ZeroOffsetResult> {
    if (this.linkLost) return Promise.reject(new Error(this.words.linkLost))
    if (!this.session.ready) return Promise.reject(new Error('The power meter driver is not running.'))
    if (!this.canZeroOffset) {
      const reason = this.#hasControlPoint
        ? 'Couldn’t reach the power meter’s calibration control. Reconnect it and try again.'
        : notZeroable
      return Promise.reject(new Error(reason))
    }
    return this.#zero?.promise ?? this.#requestZero()
  }

  protected async setUp(scope: SetupScope): Promise<void> {
    const services = await this.discover(scope)
    const { CyclingPower, CyclingPowerMeasurement } = GattUuid
    if (!findService(services, CyclingPower)) {
      throw new Error('This device does not offer the Cycling Power service.')
    }
    if (!hasCharacteristic(services, CyclingPower, CyclingPowerMeasurement)) {
      throw new Error('This device does not report Cycling Power Measurement.')
    }
    this.watchLink(scope)
    this.#hasControlPoint = offersControlPoint(services)
    if (this.#hasControlPoint) await this.#openControlPoint(scope)
    await scope.subscribe(this.connection, charRef(CyclingPower, CyclingPowerMeasurement), (bytes) =>
      this.#measure(bytes),
    )
  }

  protected letGo(): void {
    this.#crank.reset()
    this.#controlPointOpen = false
    this.#zero?.reject(new Error(this.linkLost ? this.words.linkLost : 'The power meter driver was stopped.'))
  }

  async #openControlPoint(scope: SetupScope): Promise<void> {
    try {
      await scope.subscribe(this.connection, controlPoint, (bytes) => this.#answerZero(bytes))
      this.#controlPointOpen = true
    } catch (error) {
      scope.check()
      this.warn(`Could not enable the power meter’s control point: ${errorMessage(error)}`)
    }
  }

  #measure(bytes: Uint8Array): void {
    if (this.session.stopped) return
    const parse = (value: Uint8Array) => parseCyclingPowerMeasurement(value, { through: 'crank' })
    const data = parseOrWarn(parse, bytes, this.warn)
    if (!data) return
    const balance = data.pedalPowerBalancePercent
    this.emit({
      type: 'power',
      source: 'cps',
      watts: data.powerWatts,
      ...(balance === undefined ? {} : { pedalBalancePercent: balance }),
    })
    if (data.crank) this.#crank.update(data.crank)
  }

  #requestZero(): Promise<ZeroOffsetResult> {
    const answer = deferred<ZeroOffsetResult>()
    const promise = withTimeout(this.scheduler, answer.promise, this.#zeroOffsetTimeoutMs, noAnswer)
    const zero = {
      ...answer,
      promise: promise.finally(() => {
        if (this.#zero === zero) this.#zero = undefined
      }),
    }
    this.#zero = zero
    this.connection
      .write(controlPoint, Uint8Array.of(CpsOpcode.StartOffsetCompensation), true)
      .catch((error: unknown) =>
        zero.reject(new Error(`Could not send the zero command: ${errorMessage(error)}`)),
      )
    return zero.promise
  }

  #answerZero(bytes: Uint8Array): void {
    const response = parseOrWarn(parseCpsControlPointResponse, bytes, this.warn)
    if (response?.requestOpcode !== CpsOpcode.StartOffsetCompensation || !this.#zero) return
    if (response.result !== CpsResult.Success) {
      this.#zero.reject(new Error(zeroFailures.get(response.result) ?? zeroFailed))
      return
    }
    if (response.offset === undefined) {
      this.warn(
        'The power meter reported a successful zero but did not say what offset it applied; reporting an offset of 0, which may not be the real value.',
      )
    }
    this.#zero.resolve({ offset: response.offset ?? 0 })
  }
}

function offersControlPoint(services: readonly ServiceDescription[]): boolean {
  return hasCharacteristic(services, GattUuid.CyclingPower, GattUuid.CyclingPowerControlPoint)
}
