import type { Unsubscribe } from '#core/base/observable-value.ts'
import type { AdapterState, PeripheralId } from '#core/devices/records.ts'

export const characteristicProperties = [
  'read',
  'write',
  'writeWithoutResponse',
  'notify',
  'indicate',
] as const
export type CharacteristicProperty = (typeof characteristicProperties)[number]

/** UUIDs of a reference may stand in any form that `normalizeUuid` reads. */
export interface CharacteristicRef {
  readonly service: string
  readonly characteristic: string
}

export interface CharacteristicDescription {
  readonly uuid: string
  readonly properties: readonly CharacteristicProperty[]
}

/** UUIDs of a description are normalised. */
export interface ServiceDescription {
  readonly uuid: string
  readonly characteristics: readonly CharacteristicDescription[]
}

export interface DiscoveredPeripheral {
  readonly id: PeripheralId
  readonly rssi: number
  readonly serviceUuids: readonly string[]
  readonly name?: string
  /** Begins with the company identifier, little-endian. */
  readonly manufacturerData?: Uint8Array
}

export interface ScanFilter {
  readonly serviceUuids?: readonly string[]
  readonly namePrefix?: string
}

export interface ConnectOptions {
  readonly timeoutMs?: number
  readonly signal?: AbortSignal
}

/**
 * `local`: this side asked for it. `remote`: the device went away or ended the link. `timeout`: the link died
 * silently. `error`: this side asked, and it failed.
 */
export type DisconnectReason = 'local' | 'remote' | 'timeout' | 'adapterOff' | 'error'

/** All that a driver knows of its device. After the disconnect, which is told once, every operation fails. */
export interface GattConnection {
  readonly id: PeripheralId
  discover(): Promise<readonly ServiceDescription[]>
  read(ref: CharacteristicRef): Promise<Uint8Array>
  write(ref: CharacteristicRef, bytes: Uint8Array, withResponse: boolean): Promise<void>
  subscribe(ref: CharacteristicRef, listener: (bytes: Uint8Array) => void): Promise<Unsubscribe>
  onDisconnected(listener: (reason: DisconnectReason) => void): Unsubscribe
  disconnect(): Promise<void>
}

/** Bluetooth below the profiles. A device has at most one connection and one connect in progress. */
export interface Transport {
  readonly state: AdapterState
  onStateChange(listener: (state: AdapterState) => void): Unsubscribe
  startScan(filter?: ScanFilter): void
  stopScan(): void
  onDiscovered(listener: (peripheral: DiscoveredPeripheral) => void): Unsubscribe
  connect(id: PeripheralId, options?: ConnectOptions): Promise<GattConnection>
}
