import type { Unsubscribe } from '#core/base/observable-value.ts'
import type { Scheduler } from '#core/base/scheduler.ts'
import type { AdapterState, PeripheralId } from '#core/devices/records.ts'
import { GattUuid, normalizeUuid } from '#core/devices/uuids.ts'
import type { SimDevice } from '../simulated/sim-device.ts'
import { SimTransport } from './sim-transport.ts'
import type {
  ConnectOptions,
  DiscoveredPeripheral,
  GattConnection,
  ScanFilter,
  Transport,
} from './transport.ts'

interface MixedTransportOptions {
  readonly real: Transport
  readonly simulated: readonly SimDevice[]
  readonly scheduler?: Scheduler
  /** Real devices that offer one of these are not shown: a simulated one stands in for them. */
  readonly hideRealServices?: readonly string[]
}

/** The real adapter with simulated devices beside it. */
export class MixedTransport implements Transport {
  readonly devices: readonly SimDevice[]
  readonly #real: Transport
  readonly #simulated: SimTransport
  readonly #hiddenServices: readonly string[]

  constructor({ real, simulated, scheduler, hideRealServices }: MixedTransportOptions) {
    this.devices = simulated
    this.#real = real
    this.#simulated = new SimTransport({
      devices: simulated,
      initialState: real.state,
      ...(scheduler ? { scheduler } : {}),
    })
    this.#hiddenServices = (hideRealServices ?? [GattUuid.FitnessMachine]).map(normalizeUuid)
    // both live until the process ends
    real.onStateChange((state) => this.#simulated.setState(state))
  }

  get state(): AdapterState {
    return this.#real.state
  }

  onStateChange(listener: (state: AdapterState) => void): Unsubscribe {
    return this.#real.onStateChange(listener)
  }

  startScan(filter?: ScanFilter): void {
    this.#real.startScan(filter)
    this.#simulated.startScan(filter)
  }

  stopScan(): void {
    this.#real.stopScan()
    this.#simulated.stopScan()
  }

  onDiscovered(listener: (peripheral: DiscoveredPeripheral) => void): Unsubscribe {
    const stopReal = this.#real.onDiscovered((peripheral) => {
      const isHidden = peripheral.serviceUuids.some((uuid) => this.#hiddenServices.includes(uuid))
      if (!isHidden && !this.#isSimulated(peripheral.id)) listener(peripheral)
    })
    const stopSimulated = this.#simulated.onDiscovered(listener)
    return () => {
      stopReal()
      stopSimulated()
    }
  }

  connect(id: PeripheralId, options?: ConnectOptions): Promise<GattConnection> {
    return (this.#isSimulated(id) ? this.#simulated : this.#real).connect(id, options)
  }

  #isSimulated(id: PeripheralId): boolean {
    return this.devices.some((device) => device.id === id)
  }
}
