import { canBePicked, deviceRoleOrder, roleName } from '#core/devices/device-roles.ts'
import type { DeviceRole, PairedDevice } from '#core/devices/records.ts'
import { puckSide } from '../pucks.ts'

/** The devices that can take the role: its holder first, then those that are connected. */
export function devicesForRole(role: DeviceRole, paired: readonly PairedDevice[]): readonly PairedDevice[] {
  const rank = (device: PairedDevice) => {
    if (device.roles.includes(role)) return 0
    return device.connection === 'connected' ? 1 : 2
  }
  return paired
    .filter((device) => canBePicked(device, role))
    .toSorted((one, other) => rank(one) - rank(other))
}

/** The pucks of a Click are picked together, by the one that stands for them. */
export function controllerPair(
  paired: readonly PairedDevice[],
): { readonly pucks: readonly PairedDevice[]; readonly standing: PairedDevice } | undefined {
  const pucks = devicesForRole('controller', paired)
  const standing =
    pucks.find(({ roles }) => roles.includes('controller')) ??
    pucks.find((puck) => puckSide(puck) === 'right') ??
    pucks[0]
  return standing && { pucks, standing }
}

/** `also supplies Cadence, Speed`; nothing to say gives an empty text. */
export function otherRolesSummary(device: PairedDevice, role: DeviceRole): string {
  const holds = device.roles.includes(role)
  const others = deviceRoleOrder
    .filter((other) => other !== role && device.roles.includes(other))
    .map(roleName)
  if (others.length === 0) return holds ? '' : 'not in use'
  return `${holds ? 'also supplies' : 'supplies'} ${others.join(', ')}`
}
