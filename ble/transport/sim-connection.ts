import { createEmitter } from '#core/base/emitter.ts'
import type { Unsubscribe } from '#core/base/observable-value.ts'
import type { PeripheralId } from '#core/devices/records.ts'
import type { SimDevice } from '../simulated/sim-device.ts'
import type {
  CharacteristicProperty,
  CharacteristicRef,
  DisconnectReason,
  GattConnection,
  ServiceDescription,
} from './transport.ts'

export class SimConnection implements GattConnection {
  readonly id: PeripheralId
  readonly #device: SimDevice
  readonly #onClosed: () => void
  readonly #disconnected = createEmitter<DisconnectReason>((error) =>
    console.warn('[devices] a disconnect listener threw', error),
  )
  #open = true

  constructor(device: SimDevice, onClosed: () => void) {
    this.id = device.id
    this.#device = device
    this.#onClosed = onClosed
  }

  async discover(): Promise<readonly ServiceDescription[]> {
    this.#checkOpen()
    return this.#device.serviceMap
  }

  async read(ref: CharacteristicRef): Promise<Uint8Array> {
    if (!this.#propertiesOf(ref).includes('read')) {
      throw new Error(`Characteristic ${ref.characteristic} is not readable`)
    }
    return this.#device.read(ref)
  }

  async write(ref: CharacteristicRef, bytes: Uint8Array, withResponse: boolean): Promise<void> {
    if (!this.#propertiesOf(ref).includes(withResponse ? 'write' : 'writeWithoutResponse')) {
      const kind = withResponse ? 'with' : 'without'
      throw new Error(`Characteristic ${ref.characteristic} does not support write ${kind} response`)
    }
    await this.#device.write(ref, bytes, withResponse)
  }

  async subscribe(ref: CharacteristicRef, listener: (bytes: Uint8Array) => void): Promise<Unsubscribe> {
    const properties = this.#propertiesOf(ref)
    if (!properties.includes('notify') && !properties.includes('indicate')) {
      throw new Error(`Characteristic ${ref.characteristic} supports neither notifications nor indications`)
    }
    return this.#device.addListener(ref, listener)
  }

  onDisconnected(listener: (reason: DisconnectReason) => void): Unsubscribe {
    return this.#open ? this.#disconnected.on(listener) : () => {}
  }

  async disconnect(): Promise<void> {
    this.close('local')
  }

  close(reason: DisconnectReason): void {
    if (!this.#open) return
    this.#open = false
    this.#device.detach()
    this.#onClosed()
    this.#disconnected.emit(reason)
  }

  #checkOpen(): void {
    if (!this.#open) throw new Error('Connection closed')
  }

  #propertiesOf(ref: CharacteristicRef): readonly CharacteristicProperty[] {
    this.#checkOpen()
    const properties = this.#device.characteristicProperties(ref)
    if (!properties) throw new Error(`Unknown characteristic ${ref.characteristic}`)
    return properties
  }
}
