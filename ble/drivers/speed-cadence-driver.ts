import { GattUuid } from '#core/devices/uuids.ts'
import { parseOrWarn } from '../gatt/byte-reader.ts'
import { charRef, findService, hasCharacteristic } from '../gatt/characteristics.ts'
import { parseCscMeasurement } from '../gatt/speed-cadence.ts'
import type { GattConnection } from '../transport/transport.ts'
import type { SetupScope } from './driver-session.ts'
import { type DriverOptions, GattDriver } from './gatt-driver.ts'
import { CadenceTracker, RevolutionRateTracker } from './revolution-rate.ts'

interface SpeedCadenceDriverOptions extends DriverOptions {
  readonly timeoutMs?: number
  readonly wheelCircumferenceM?: number
}

const words = {
  driver: 'speed and cadence driver',
  linkLost: 'The Bluetooth connection to the sensor was lost.',
}

const maxSpeedKph = 120

export class SpeedCadenceDriver extends GattDriver {
  readonly kind = 'csc'
  readonly #crank: CadenceTracker
  readonly #wheel: RevolutionRateTracker

  constructor(connection: GattConnection, options: SpeedCadenceDriverOptions = {}) {
    super(connection, words, options)
    const { timeoutMs, wheelCircumferenceM = 2.105 } = options
    if (!(Number.isFinite(wheelCircumferenceM) && wheelCircumferenceM > 0)) {
      throw new RangeError('The wheel circumference must be a positive number of metres.')
    }
    const timing = { scheduler: this.scheduler, ...(timeoutMs === undefined ? {} : { timeoutMs }) }
    this.#crank = new CadenceTracker({
      ...timing,
      onRpm: (rpm) => this.emit({ type: 'cadence', source: 'csc', rpm }),
    })
    this.#wheel = new RevolutionRateTracker({
      ...timing,
      ticksPerSecond: 1024,
      revolutionModulus: 2 ** 32,
      maxRate: maxSpeedKph / 3.6 / wheelCircumferenceM,
      onRate: (rate) => this.emit({ type: 'speed', source: 'csc', kph: rate * wheelCircumferenceM * 3.6 }),
    })
  }

  protected async setUp(scope: SetupScope): Promise<void> {
    const services = await this.discover(scope)
    const { CyclingSpeedCadence, CscMeasurement } = GattUuid
    if (!findService(services, CyclingSpeedCadence)) {
      throw new Error('This device does not offer the Cycling Speed and Cadence service.')
    }
    if (!hasCharacteristic(services, CyclingSpeedCadence, CscMeasurement)) {
      throw new Error('This device does not report CSC Measurement.')
    }
    this.watchLink(scope)
    await scope.subscribe(this.connection, charRef(CyclingSpeedCadence, CscMeasurement), (bytes) => {
      if (this.session.stopped) return
      const data = parseOrWarn(parseCscMeasurement, bytes, this.warn)
      if (data?.wheel) this.#wheel.update(data.wheel)
      if (data?.crank) this.#crank.update(data.crank)
    })
  }

  protected letGo(): void {
    this.#crank.reset()
    this.#wheel.reset()
  }
}
