import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import type { Cancel, Scheduler } from '#core/base/scheduler.ts'
import type { AdapterState, DiscoveredDevice, PeripheralId } from '#core/devices/records.ts'
import { GattUuid } from '#core/devices/uuids.ts'
import { classifyAdvertisement } from '../drivers/device-kinds.ts'
import { ZwiftUuid } from '../gatt/controller-frames.ts'
import type { DiscoveredPeripheral, Transport } from '../transport/transport.ts'
import type { AdapterWatch } from './adapter-watch.ts'
import type { DeviceNews } from './device-news.ts'

interface DeviceScanOptions {
  readonly transport: Transport
  readonly adapter: AdapterWatch
  readonly scheduler: Scheduler
  readonly news: DeviceNews
}

export interface DeviceScan {
  readonly scanning: ReadableValue<boolean>
  readonly discovered: ReadableValue<readonly DiscoveredDevice[]>
  find(id: PeripheralId): DiscoveredDevice | undefined
  start(): void
  stop(): void
  adapterChanged(state: AdapterState): void
  dispose(): void
}

const serviceUuids = [
  GattUuid.FitnessMachine,
  GattUuid.CyclingPower,
  GattUuid.CyclingSpeedCadence,
  GattUuid.HeartRate,
  ZwiftUuid.Service,
]
const scanMs = 30_000
const publishMs = 300

export function createDeviceScan({ transport, adapter, scheduler, news }: DeviceScanOptions): DeviceScan {
  const scanning = observable(false)
  const discovered = observable<readonly DiscoveredDevice[]>([])
  const seen = new Map<PeripheralId, DiscoveredDevice>()
  /** In any search so far: the page may go on listing what an earlier one found. */
  const everSeen = new Map<PeripheralId, DiscoveredDevice>()
  /** A scan was asked for while the adapter was still starting. */
  let isPending = false
  let cancelStop: Cancel | undefined
  let cancelPublication: Cancel | undefined

  const publish = () => {
    cancelPublication?.()
    cancelPublication = undefined
    discovered.set([...seen.values()].sort(strongestFirst))
  }
  const stopLater = () => {
    cancelStop?.()
    cancelStop = scheduler.after(scanMs, stop)
  }
  const start = () => {
    adapter.wake()
    isPending = adapter.state.get() === 'unknown'
    if (!isPending && !adapter.isOn) return
    if (!isPending) {
      seen.clear()
      publish()
      transport.startScan({ serviceUuids })
    }
    scanning.set(true)
    stopLater()
  }
  const end = () => {
    cancelStop?.()
    cancelStop = undefined
    scanning.set(false)
  }
  const stop = () => {
    isPending = false
    if (adapter.isAwake) transport.stopScan()
    end()
    publish()
  }
  const receive = (peripheral: DiscoveredPeripheral) => {
    if (!scanning.get()) return
    const { id, rssi, name } = peripheral
    const device = { id, rssi, ...classifyAdvertisement(peripheral), ...(name ? { name } : {}) }
    seen.set(id, device)
    everSeen.set(id, { ...everSeen.get(id), ...device })
    cancelPublication ??= scheduler.after(publishMs, publish)
    news.seen(device)
  }
  const stopListening = transport.onDiscovered(receive)

  return {
    scanning,
    discovered,
    find: (id) => everSeen.get(id),
    start,
    stop,
    adapterChanged(state) {
      if (state === 'poweredOn') {
        if (isPending) start()
        return
      }
      if (state !== 'unknown') isPending = false
      if (!isPending) end()
    },
    dispose() {
      cancelPublication?.()
      cancelStop?.()
      if (adapter.isAwake) transport.stopScan()
      stopListening()
    },
  }
}

function strongestFirst(a: DiscoveredDevice, b: DiscoveredDevice): number {
  return b.rssi - a.rssi || (a.name ?? '').localeCompare(b.name ?? '')
}
