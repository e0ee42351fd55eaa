import { instantOf } from '#core/base/days.ts'
import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import { present } from '#core/base/present.ts'
import type { DeviceConnection, DeviceRecord, PairedDevice, PeripheralId } from '#core/devices/records.ts'
import { errorMessage } from '../error-message.ts'
import type { DeviceLog } from './device-log.ts'
import type { DeviceNews } from './device-news.ts'
import { type DeviceRuntime, pairedDeviceOf } from './device-runtime.ts'
import type { DeviceStore } from './device-store.ts'

interface DeviceRosterOptions {
  readonly store: DeviceStore
  readonly now: () => number
  readonly log: DeviceLog
  readonly news: DeviceNews
}

/** The paired devices, in the order in which they were paired, and the list of them that the page sees. */
export interface DeviceRoster {
  readonly paired: ReadableValue<readonly PairedDevice[]>
  all(): readonly DeviceRuntime[]
  find(id: PeripheralId | undefined): DeviceRuntime | undefined
  /** Fails for a device that is not paired. */
  get(id: PeripheralId): DeviceRuntime
  has(runtime: DeviceRuntime): boolean
  add(runtime: DeviceRuntime): void
  remove(runtime: DeviceRuntime): void
  setState(runtime: DeviceRuntime, state: DeviceConnection, note?: string): void
  /** Keeps the change in memory; whoever wants it stored calls `save`. */
  change(runtime: DeviceRuntime, change: Partial<DeviceRecord>): void
  save(runtime: DeviceRuntime): Promise<void>
  publish(): void
}

export function createDeviceRoster({ store, now, log, news }: DeviceRosterOptions): DeviceRoster {
  const paired = observable<readonly PairedDevice[]>([])
  const runtimes = new Map<PeripheralId, DeviceRuntime>()

  const publish = () => {
    paired.set([...runtimes.values()].map(pairedDeviceOf))
    news.listPublished()
  }

  return {
    paired,
    all: () => [...runtimes.values()],
    find: (id) => (id === undefined ? undefined : runtimes.get(id)),
    get(id) {
      const runtime = runtimes.get(id)
      if (!runtime) throw new Error('That device is not paired.')
      return runtime
    },
    has: (runtime) => runtimes.get(runtime.id) === runtime,
    add(runtime) {
      runtimes.set(runtime.id, runtime)
    },
    remove(runtime) {
      runtimes.delete(runtime.id)
    },
    setState(runtime, state, note) {
      if (runtime.state === state && runtime.note === note) return
      runtime.state = state
      runtime.note = note
      publish()
    },
    change(runtime, change) {
      runtime.record = present({ ...runtime.record, ...change, updatedAt: instantOf(now()) })
    },
    async save(runtime) {
      try {
        await store.save(runtime.record)
      } catch (error) {
        log('could not save device', { id: runtime.id, error: errorMessage(error) })
      }
    },
    publish,
  }
}
