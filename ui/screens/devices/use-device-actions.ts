import { deviceRoleOrder, devicesByRole } from '#core/devices/device-roles.ts'
import type { DeviceRole, PairedDevice, PeripheralId } from '#core/devices/records.ts'
import { isPuck } from '#core/devices/roles.ts'
import type { OperationResult } from '../../kit/operations/run-operation.ts'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { useRidingPlatform } from '../../parts/services/use-platform.tsx'

export interface DeviceActions {
  /** Gives the role to the device, or to nobody. */
  pickDevice(role: DeviceRole, device: PairedDevice | undefined): void
  pickRole(device: PairedDevice, role: DeviceRole): void
  /** The pucks of a Click go and come together. */
  forget(device: PairedDevice): Promise<OperationResult<void>>
  reconnect(device: PairedDevice): void

  isRoleChanging(role: DeviceRole): boolean
  isAnyRoleChanging(): boolean
  isForgetting(id: PeripheralId): boolean
  isReconnecting(id: PeripheralId): boolean
  errorOf(slot: string): string | undefined
  dismiss(slot: string): void
}

export const roleSlot = (role: DeviceRole): string => `role:${role}`
export const deviceSlot = (id: PeripheralId): string => `device:${id}`

export function useDeviceActions(paired: readonly PairedDevice[]): DeviceActions {
  const { devices } = useRidingPlatform()
  const { run, isPending, errorOf, dismiss } = useOperations()

  const setRole = (device: PairedDevice, role: DeviceRole, enabled: boolean, errorSlot: string) =>
    run(
      {
        key: roleSlot(role),
        errorSlot,
        operation: 'setRole',
        deviceId: device.id,
        failure: `Couldn’t change what ${device.name} is used for`,
      },
      () => devices.setRole(device.id, role, enabled),
    )
  const nameOf = (device: PairedDevice) => (partnerOf(device, paired) ? 'the Zwift Click' : device.name)

  return {
    pickDevice(role, device) {
      const target = device ?? devicesByRole(paired).get(role)
      if (target) void setRole(target, role, device !== undefined, roleSlot(role))
    },
    pickRole(device, role) {
      void setRole(device, role, true, deviceSlot(device.id))
    },
    forget(device) {
      const partner = partnerOf(device, paired)
      return run(
        {
          key: `forget:${device.id}`,
          errorSlot: deviceSlot(device.id),
          operation: 'forget',
          deviceId: device.id,
          failure: `Couldn’t forget ${nameOf(device)}`,
        },
        async () => {
          if (partner) await devices.forget(partner.id)
          await devices.forget(device.id)
        },
      )
    },
    reconnect(device) {
      const group = [device, partnerOf(device, paired)].filter((one) => one !== undefined)
      const resting = group.filter(isAtRest)
      void run(
        {
          key: `reconnect:${device.id}`,
          errorSlot: deviceSlot(device.id),
          operation: 'reconnect',
          deviceId: device.id,
          failure: `Couldn’t reconnect ${nameOf(device)}`,
        },
        async () => {
          for (const { id } of resting.length > 0 ? resting : [device]) await devices.reconnect(id)
        },
      )
    },

    isRoleChanging: (role) => isPending(roleSlot(role)),
    isAnyRoleChanging: () => deviceRoleOrder.some((role) => isPending(roleSlot(role))),
    isForgetting: (id) => isPending(`forget:${id}`),
    isReconnecting: (id) => isPending(`reconnect:${id}`),
    errorOf,
    dismiss,
  }
}

/** The other puck of a Click. */
export function partnerOf(device: PairedDevice, paired: readonly PairedDevice[]): PairedDevice | undefined {
  return isPuck(device) ? paired.find((other) => other.id !== device.id && isPuck(other)) : undefined
}

/** Neither connected nor on its way. */
export function isAtRest({ connection }: PairedDevice): boolean {
  return connection === 'disconnected' || connection === 'idle'
}
