import type { AdapterState, DeviceCapabilities, DiscoveredDevice } from '#core/devices/records.ts'
import type { RoleHolders } from '#core/devices/roles.ts'
import type { SensorEvent } from '../drivers/sensor-event.ts'
import type { DeviceRuntime } from './device-runtime.ts'

/** What happens to the rider's devices. Every part tells it here; `device-manager.ts` lists what follows from it. */
export interface DeviceNews {
  adapterChanged(state: AdapterState): void
  seen(device: DiscoveredDevice): void
  paired(runtime: DeviceRuntime): void
  /** With what it could do before. */
  connected(runtime: DeviceRuntime, before: DeviceCapabilities): void
  heard(runtime: DeviceRuntime, event: SensorEvent): void
  lost(runtime: DeviceRuntime): void
  tornDown(runtime: DeviceRuntime): void
  /** A device that is gone will be tried again. */
  retrying(): void
  /** The rider does something with a device. */
  used(): void
  rolesAssigned(holders: RoleHolders, before: RoleHolders): void
  listPublished(): void
  /** Whether a rider who stalls gets help, or what there is to ask about it. */
  stallReleaseChanged(): void
  /** What the trainer is asked to do. */
  trainerChanged(): void
}
