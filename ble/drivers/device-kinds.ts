import { type ControllerSide, type DeviceKind, type DriverKind, driverKinds } from '#core/devices/records.ts'
import { GattUuid, normalizeUuid } from '#core/devices/uuids.ts'
import { hasCharacteristic } from '../gatt/characteristics.ts'
import { ZwiftUuid } from '../gatt/controller-frames.ts'
import type { DiscoveredPeripheral, ServiceDescription } from '../transport/transport.ts'

export const zwiftCompanyId = 2378

export const ZwiftProduct = {
  hub: 1,
  playRight: 2,
  playLeft: 3,
  rideRight: 7,
  rideLeft: 8,
  clickV1: 9,
  clickRight: 10,
  clickLeft: 11,
  playFw2: 14,
} as const
type ZwiftProductName = keyof typeof ZwiftProduct

interface ControllerAdvert {
  readonly typeByte: number
  readonly product: ZwiftProductName | 'unknown'
  readonly side?: ControllerSide
}

interface AdvertisedDevice {
  readonly kinds: readonly DeviceKind[]
  readonly side?: ControllerSide
}

const kindsByService: readonly (readonly [string, DeviceKind])[] = [
  [GattUuid.FitnessMachine, 'trainer'],
  [GattUuid.CyclingPower, 'powerMeter'],
  [GattUuid.HeartRate, 'heartRate'],
  [GattUuid.CyclingSpeedCadence, 'speedCadence'],
]

/** A driver runs when one of its services holds the characteristic that it reads. */
const readByDriver: Readonly<Record<DriverKind, readonly (readonly [service: string, read: string])[]>> = {
  ftms: [[GattUuid.FitnessMachine, GattUuid.IndoorBikeData]],
  cps: [[GattUuid.CyclingPower, GattUuid.CyclingPowerMeasurement]],
  hrs: [[GattUuid.HeartRate, GattUuid.HeartRateMeasurement]],
  csc: [[GattUuid.CyclingSpeedCadence, GattUuid.CscMeasurement]],
  zwiftClick: [
    [ZwiftUuid.Service, ZwiftUuid.Async],
    [ZwiftUuid.LegacyService, ZwiftUuid.Async],
  ],
}

const sides: Partial<Record<ZwiftProductName | 'unknown', ControllerSide>> = {
  clickRight: 'right',
  clickLeft: 'left',
}

export function classifyAdvertisement({
  serviceUuids,
  manufacturerData,
}: DiscoveredPeripheral): AdvertisedDevice {
  const side = parseZwiftAdvert(manufacturerData)?.side
  return { kinds: deviceKinds(serviceUuids, manufacturerData), ...(side ? { side } : {}) }
}

export function deviceKinds(
  serviceUuids: readonly string[],
  manufacturerData?: Uint8Array,
): readonly DeviceKind[] {
  const uuids = serviceUuids.map(normalizeUuid)
  const kinds = kindsByService.filter(([service]) => uuids.includes(service)).map(([, kind]) => kind)
  const advert = parseZwiftAdvert(manufacturerData)
  const isController =
    isClickProduct(advert) ||
    (kinds.length === 0 &&
      (uuids.includes(ZwiftUuid.Service) || uuids.includes(ZwiftUuid.LegacyService)) &&
      advert?.product !== 'clickV1')
  if (isController) kinds.push('controller')
  return kinds.length > 0 ? kinds : ['unknown']
}

function parseZwiftAdvert(manufacturerData: Uint8Array | undefined): ControllerAdvert | undefined {
  const [low, high, typeByte] = manufacturerData ?? []
  if (low === undefined || high === undefined || typeByte === undefined) return undefined
  if (low + high * 256 !== zwiftCompanyId) return undefined
  const products = Object.keys(ZwiftProduct) as ZwiftProductName[]
  const product = products.find((name) => ZwiftProduct[name] === typeByte) ?? 'unknown'
  const side = sides[product]
  return { typeByte, product, ...(side ? { side } : {}) }
}

function isClickProduct(advert: ControllerAdvert | undefined): boolean {
  return advert?.side !== undefined
}

export function driverKindsOf(services: readonly ServiceDescription[]): readonly DriverKind[] {
  return driverKinds.filter((kind) =>
    readByDriver[kind].some(([service, read]) => hasCharacteristic(services, service, read)),
  )
}
