import { createFakeClock, type FakeClock } from '#core/testing/fake-clock.ts'
import type { GattDriver } from '../drivers/gatt-driver.ts'
import type { SensorEvent } from '../drivers/sensor-event.ts'
import type { SimDevice } from '../simulated/sim-device.ts'
import { SimTransport } from '../transport/sim-transport.ts'
import type { GattConnection } from '../transport/transport.ts'

export interface TestLink {
  readonly clock: FakeClock
  readonly transport: SimTransport
  readonly connection: GattConnection
  /** What was written to the device, as hexadecimal text. */
  readonly writes: string[]
  readonly warnings: string[]
  readonly options: { readonly scheduler: FakeClock['scheduler']; readonly onWarning: (text: string) => void }
}

/** A connection to one simulated device on a clock that stands still. */
export async function connectTo(device: SimDevice): Promise<TestLink> {
  const clock = createFakeClock()
  const transport = new SimTransport({ devices: [device], scheduler: clock.scheduler })
  const open = await transport.connect(device.id)
  const writes: string[] = []
  const warnings: string[] = []
  const connection: GattConnection = {
    id: open.id,
    discover: () => open.discover(),
    read: (ref) => open.read(ref),
    write(ref, bytes, withResponse) {
      writes.push(Buffer.from(bytes).toString('hex'))
      return open.write(ref, bytes, withResponse)
    },
    subscribe: (ref, listener) => open.subscribe(ref, listener),
    onDisconnected: (listener) => open.onDisconnected(listener),
    disconnect: () => open.disconnect(),
  }
  const options = { scheduler: clock.scheduler, onWarning: (text: string) => warnings.push(text) }
  return { clock, transport, connection, writes, warnings, options }
}

export function eventsOf(driver: GattDriver): SensorEvent[] {
  const events: SensorEvent[] = []
  driver.onEvent((event) => events.push(event))
  return events
}
