import type { GattConnection } from '../transport/transport.ts'

/** What was heard of a device on its present link. */
export interface LinkHeard {
  at: number
  /** Notifications received. */
  count: number
  /** The listeners of a notification run: what a driver tells now was heard, not made up by a timer. */
  inside: boolean
  lastPower: number
  lastCadence: number
}

/** A device that was not heard for this long has gone quiet. */
export const quietMs = 2500

export function nothingHeard(): LinkHeard {
  return { at: 0, count: 0, inside: false, lastPower: 0, lastCadence: 0 }
}

export function isMoving({ lastPower, lastCadence }: LinkHeard): boolean {
  return lastPower > 0 || lastCadence > 0
}

export function withHearing(
  connection: GattConnection,
  heard: LinkHeard,
  elapsed: () => number,
): GattConnection {
  return {
    id: connection.id,
    discover: () => connection.discover(),
    read: (ref) => connection.read(ref),
    write: (ref, bytes, withResponse) => connection.write(ref, bytes, withResponse),
    subscribe: (ref, listener) =>
      connection.subscribe(ref, (bytes) => {
        heard.at = elapsed()
        heard.count += 1
        heard.inside = true
        try {
          listener(bytes)
        } finally {
          heard.inside = false
        }
      }),
    onDisconnected: (listener) => connection.onDisconnected(listener),
    disconnect: () => connection.disconnect(),
  }
}
