import { createEmitter } from '#core/base/emitter.ts'
import type { Unsubscribe } from '#core/base/observable-value.ts'
import { type Cancel, type Scheduler, systemScheduler } from '#core/base/scheduler.ts'
import type { AdapterState, ButtonMove, ControllerButton, PeripheralId } from '#core/devices/records.ts'
import { normalizeUuid } from '#core/devices/uuids.ts'
import { SimClick } from '../simulated/sim-click.ts'
import type { SimDevice } from '../simulated/sim-device.ts'
import { SimFrozenDevice } from '../simulated/sim-frozen-device.ts'
import { SimHeartRateStrap } from '../simulated/sim-heart-rate-strap.ts'
import { SimTrainer } from '../simulated/sim-trainer.ts'
import { SimConnection } from './sim-connection.ts'
import type {
  ConnectOptions,
  DiscoveredPeripheral,
  GattConnection,
  ScanFilter,
  Transport,
} from './transport.ts'

interface SimTransportOptions {
  readonly devices?: readonly SimDevice[]
  readonly scheduler?: Scheduler
  readonly initialState?: AdapterState
}

/** A connect that waits for its device to come back on the air. */
interface PendingConnect {
  readonly appear: () => void
  readonly fail: (message: string) => void
}

const firstReportMs = 100
const reportMs = 1000
const defaultConnectTimeoutMs = 10_000

export class SimTransport implements Transport {
  readonly devices: readonly SimDevice[]
  readonly #scheduler: Scheduler
  readonly #stateChanged = createEmitter<AdapterState>(warnOfListener)
  readonly #discovered = createEmitter<DiscoveredPeripheral>(warnOfListener)
  readonly #connections = new Map<PeripheralId, SimConnection>()
  readonly #connecting = new Map<PeripheralId, PendingConnect>()
  readonly #unavailable = new Set<PeripheralId>()
  #scanTimers: readonly Cancel[] = []
  #state: AdapterState

  constructor(options: SimTransportOptions = {}) {
    this.devices = options.devices ?? [new SimTrainer(), new SimHeartRateStrap(), new SimFrozenDevice()]
    this.#scheduler = options.scheduler ?? systemScheduler
    this.#state = options.initialState ?? 'poweredOn'
  }

  get state(): AdapterState {
    return this.#state
  }

  setState(state: AdapterState): void {
    if (state === this.#state) return
    this.#state = state
    if (state !== 'poweredOn') {
      this.stopScan()
      for (const { fail } of [...this.#connecting.values()]) fail('Bluetooth turned off while connecting')
      for (const connection of [...this.#connections.values()]) connection.close('adapterOff')
    }
    this.#stateChanged.emit(state)
  }

  onStateChange(listener: (state: AdapterState) => void): Unsubscribe {
    return this.#stateChanged.on(listener)
  }

  startScan({ serviceUuids, namePrefix = '' }: ScanFilter = {}): void {
    this.stopScan()
    const wanted = serviceUuids?.map(normalizeUuid)
    if (this.#state !== 'poweredOn') return
    const report = () => {
      for (const device of this.devices) {
        const { peripheral } = device
        const passes =
          this.#isOnAir(device) &&
          device.name.startsWith(namePrefix) &&
          (!wanted || peripheral.serviceUuids.some((uuid) => wanted.includes(uuid)))
        if (passes) this.#discovered.emit(peripheral)
      }
    }
    this.#scanTimers = [this.#scheduler.after(firstReportMs, report), this.#scheduler.every(reportMs, report)]
  }

  stopScan(): void {
    for (const cancel of this.#scanTimers) cancel()
    this.#scanTimers = []
  }

  onDiscovered(listener: (peripheral: DiscoveredPeripheral) => void): Unsubscribe {
    return this.#discovered.on(listener)
  }

  async connect(id: PeripheralId, options: ConnectOptions = {}): Promise<GattConnection> {
    if (this.#state !== 'poweredOn') throw new Error('Bluetooth is not powered on')
    const device = this.devices.find((known) => known.id === id)
    if (!device) throw new Error(`Unknown device: ${id}`)
    if (this.#connections.has(id)) throw new Error(`Already connected: ${id}`)
    if (this.#connecting.has(id)) throw new Error(`Already connecting: ${id}`)
    if (options.signal?.aborted) throw new Error('Connect was cancelled')
    return this.#answers(device) ? this.#open(device) : this.#waitFor(device, options)
  }

  simulateRemoteDisconnect(id: PeripheralId): void {
    this.#connections.get(id)?.close('remote')
  }

  isAvailable(id: PeripheralId): boolean {
    return !this.#unavailable.has(id)
  }

  setAvailable(id: PeripheralId, available: boolean): void {
    if (available) {
      this.#unavailable.delete(id)
      this.#connecting.get(id)?.appear()
    } else {
      this.#unavailable.add(id)
      this.simulateRemoteDisconnect(id)
    }
  }

  pressButton(id: PeripheralId, button: ControllerButton, action: ButtonMove): void {
    const device = this.devices.find((known) => known.id === id)
    if (!(device instanceof SimClick)) throw new Error(`Not a simulated controller: ${id}`)
    if (action === 'down') device.press(button)
    else device.release(button)
  }

  #isOnAir(device: SimDevice): boolean {
    return this.isAvailable(device.id) && device.awake
  }

  #answers(device: SimDevice): boolean {
    return this.#isOnAir(device) && !device.connectHangs
  }

  #open(device: SimDevice): SimConnection {
    const connection = new SimConnection(device, () => this.#connections.delete(device.id))
    this.#connections.set(device.id, connection)
    device.attach(this.#scheduler, () => connection.close('remote'))
    return connection
  }

  #waitFor(device: SimDevice, { timeoutMs = defaultConnectTimeoutMs, signal }: ConnectOptions) {
    return new Promise<GattConnection>((resolve, reject) => {
      const end = () => {
        cancelTimer()
        signal?.removeEventListener('abort', abort)
        this.#connecting.delete(device.id)
        device.onWake = undefined
      }
      const fail = (message: string) => {
        end()
        reject(new Error(message))
      }
      const appear = () => {
        if (!this.#answers(device)) return
        end()
        resolve(this.#open(device))
      }
      const abort = () => fail('Connect was cancelled')
      const cancelTimer = this.#scheduler.after(timeoutMs, () =>
        fail(`Connect timed out after ${timeoutMs} ms`),
      )
      signal?.addEventListener('abort', abort)
      this.#connecting.set(device.id, { appear, fail })
      device.onWake = appear
    })
  }
}

function warnOfListener(error: unknown): void {
  console.warn('[devices] a listener of the simulated adapter threw', error)
}
