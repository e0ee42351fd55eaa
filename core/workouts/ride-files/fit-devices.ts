import { clipText } from '../../base/clip-text.ts'
import { present } from '../../base/present.ts'
import { rideLimits } from '../../contract/records/limits.ts'
import type { RideDevice, RideDeviceRole } from '../../contract/records/ride-records.ts'
import { type FitMessage, filledTextOf, numberOf } from './fit-messages.ts'

const rolesByType: Readonly<Record<string, RideDeviceRole>> = {
  bikePower: 'power',
  fitnessEquipment: 'trainer',
  bikeTrainer: 'trainer',
  heartRate: 'heartRate',
  bikeSpeedCadence: 'cadence',
  bikeCadence: 'cadence',
}
const typesByNumber: Readonly<Record<number, string>> = {
  11: 'bikePower',
  17: 'fitnessEquipment',
  120: 'heartRate',
  121: 'bikeSpeedCadence',
  122: 'bikeCadence',
}
const roleLabels: Readonly<Record<RideDeviceRole, string>> = {
  trainer: 'Trainer',
  power: 'Power meter',
  heartRate: 'Heart-rate strap',
  cadence: 'Cadence sensor',
}

/** The devices that recorded the ride; several messages may tell of one. */
export function devicesFromFit(messages: readonly FitMessage[]): RideDevice[] {
  const devices: { readonly identity: DeviceIdentity; device: RideDevice }[] = []
  for (const message of messages) {
    const type = typeOf(message)
    const role = type === undefined ? undefined : rolesByType[type]
    if (type === undefined || role === undefined) continue
    const identity = identityOf(message, type)
    const told = deviceOf(message, role)
    const known = devices.findLast((entry) => isSameDevice(entry.identity, identity))
    if (known) {
      const roles = [...new Set([...known.device.roles, role])]
      known.device = { ...told, ...known.device, roles }
    } else devices.push({ identity, device: told })
  }
  return devices.map(({ device }) => device)
}

function typeOf({ antplusDeviceType, bleDeviceType, deviceType }: FitMessage): string | undefined {
  return (
    filledTextOf(antplusDeviceType) ??
    filledTextOf(bleDeviceType) ??
    typesByNumber[numberOf(deviceType) ?? -1]
  )
}

interface DeviceIdentity {
  /** Its place in the recorder's list; without one the device's type. */
  readonly place: unknown
  readonly hasIndex: boolean
  readonly manufacturer: unknown
  readonly serialNumber: unknown
}

function identityOf(message: FitMessage, type: string): DeviceIdentity {
  const { deviceIndex, manufacturer, serialNumber } = message
  const hasIndex = deviceIndex !== undefined && deviceIndex !== null
  return { place: hasIndex ? deviceIndex : type, hasIndex, manufacturer, serialNumber }
}

/** Recorders give a place to another device when one was changed during the ride. */
function isSameDevice(a: DeviceIdentity, b: DeviceIdentity): boolean {
  if (a.place !== b.place || a.hasIndex !== b.hasIndex) return false
  return (['manufacturer', 'serialNumber'] as const).every((field) => {
    const isUntold = a.hasIndex && (a[field] === undefined || b[field] === undefined)
    return isUntold || a[field] === b[field]
  })
}

function deviceOf(message: FitMessage, role: RideDeviceRole): RideDevice {
  const product = filledTextOf(message.productName)
  const codedModel = filledTextOf(message.garminProduct) ?? filledTextOf(message.faveroProduct)
  const coded = filledTextOf(message.manufacturer)
  const manufacturer = coded === undefined ? undefined : humanizeName(coded)
  const model = product ?? (codedModel === undefined ? undefined : humanizeName(codedModel))
  const version = numberOf(message.softwareVersion)
  const fullName = [manufacturer, model].filter((word) => word !== undefined).join(' ')
  const clip = (text: string) => clipText(text, rideLimits.deviceTextLength)
  return present({
    roles: [role],
    name: clip(product ?? filledTextOf(message.descriptor) ?? (fullName || roleLabels[role])),
    manufacturer,
    model: model && clip(model),
    firmware: version !== undefined && version > 0 ? version.toFixed(2) : undefined,
  })
}

/** The names of the file's own vocabulary are written in one word. */
function humanizeName(name: string): string {
  const words = name.replace(/([a-z])(?=[A-Z0-9])/g, '$1 ').replaceAll('_', ' ')
  return words.charAt(0).toUpperCase() + words.slice(1)
}
