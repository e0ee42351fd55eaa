import type { ByteLogEntry, PeripheralId } from '#core/devices/records.ts'
import { normalizeUuid } from '#core/devices/uuids.ts'
import type { GattConnection } from '../transport/transport.ts'
import { toHex } from './byte-text.ts'

interface ByteLogOptions {
  readonly capacity?: number
  readonly now?: () => number
}

/** The newest bytes exchanged with the devices, for problem reports: a ring that overwrites its oldest entry. */
export class ByteLog {
  readonly capacity: number
  readonly #now: () => number
  readonly #ring: (ByteLogEntry | undefined)[]
  #start = 0
  #size = 0

  constructor({ capacity = 12_000, now = Date.now }: ByteLogOptions = {}) {
    if (!Number.isInteger(capacity) || capacity < 1) {
      throw new RangeError('The byte log capacity must be a positive integer.')
    }
    this.capacity = capacity
    this.#now = now
    this.#ring = new Array(capacity)
  }

  get size(): number {
    return this.#size
  }

  record(entry: ByteLogEntry): void {
    this.#ring[(this.#start + this.#size) % this.capacity] = entry
    if (this.#size < this.capacity) this.#size += 1
    else this.#start = (this.#start + 1) % this.capacity
  }

  recordBytes(
    deviceId: PeripheralId,
    direction: ByteLogEntry['direction'],
    characteristic: string,
    bytes: Uint8Array,
  ): void {
    this.record({
      at: this.#now(),
      deviceId,
      direction,
      characteristic: normalizeUuid(characteristic),
      hex: toHex(bytes),
    })
  }

  entries(): readonly ByteLogEntry[] {
    return Array.from({ length: this.#size }, (_, index) => ({
      ...this.#ring[(this.#start + index) % this.capacity]!,
    }))
  }

  clear(): void {
    this.#ring.fill(undefined)
    this.#start = 0
    this.#size = 0
  }

  toText(): string {
    return this.entries()
      .map((entry) =>
        [new Date(entry.at).toISOString(), entry.direction, entry.characteristic, entry.hex].join(' '),
      )
      .join('\n')
  }
}

export function withByteLog(connection: GattConnection, log: ByteLog): GattConnection {
  const { id } = connection
  return {
    id,
    discover: () => connection.discover(),
    async read(ref) {
      const bytes = await connection.read(ref)
      log.recordBytes(id, 'rx', ref.characteristic, bytes)
      return bytes
    },
    // before the write, so that one that fails still shows what was sent
    async write(ref, bytes, withResponse) {
      log.recordBytes(id, 'tx', ref.characteristic, bytes)
      await connection.write(ref, bytes, withResponse)
    },
    subscribe: (ref, listener) =>
      connection.subscribe(ref, (bytes) => {
        log.recordBytes(id, 'rx', ref.characteristic, bytes)
        listener(bytes)
      }),
    onDisconnected: (listener) => connection.onDisconnected(listener),
    disconnect: () => connection.disconnect(),
  }
}
