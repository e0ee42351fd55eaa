import { present } from '#core/base/present.ts'
import type { Scheduler } from '#core/base/scheduler.ts'
import type { DeviceInfo } from '#core/devices/records.ts'
import { GattUuid } from '#core/devices/uuids.ts'
import { decodeGattString } from '../gatt/byte-text.ts'
import { charRef, hasCharacteristic } from '../gatt/characteristics.ts'
import { readOptional } from '../gatt/timed-reads.ts'
import type { GattConnection, ServiceDescription } from '../transport/transport.ts'

interface DeviceInfoOptions {
  readonly scheduler: Scheduler
  readonly optionalReadTimeoutMs?: number
  readonly onWarning?: (message: string) => void
}

export async function readDeviceInfo(
  connection: GattConnection,
  services: readonly ServiceDescription[],
  { scheduler, optionalReadTimeoutMs = 3000, onWarning = () => {} }: DeviceInfoOptions,
): Promise<DeviceInfo> {
  const { DeviceInformation, Battery, ManufacturerNameString, ModelNumberString } = GattUuid
  const read = async (service: string, characteristic: string) =>
    hasCharacteristic(services, service, characteristic)
      ? readOptional(
          connection,
          scheduler,
          charRef(service, characteristic),
          optionalReadTimeoutMs,
          onWarning,
        )
      : undefined
  const readText = async (characteristic: string) => {
    const bytes = await read(DeviceInformation, characteristic)
    return bytes ? decodeGattString(bytes) || undefined : undefined
  }
  const readBattery = async () => {
    const percent = (await read(Battery, GattUuid.BatteryLevel))?.[0]
    return percent !== undefined && percent <= 100 ? percent : undefined
  }
  const [manufacturer, model, firmware, batteryPercent] = await Promise.all([
    readText(ManufacturerNameString),
    readText(ModelNumberString),
    readText(GattUuid.FirmwareRevisionString),
    readBattery(),
  ])
  return present({ manufacturer, model, firmware, batteryPercent })
}
