const baseTail = '-0000-1000-8000-00805f9b34fb'

/** The one form in which UUIDs are compared: lower case, 36 characters, short ones on the Bluetooth base. */
export function normalizeUuid(text: string): string {
  const digits = text.trim().toLowerCase().replace(/^0x/, '').replaceAll('-', '')
  if (!/^[0-9a-f]*$/.test(digits)) throw new Error(`Invalid UUID: ${text}`)
  switch (digits.length) {
    case 4:
      return `0000${digits}${baseTail}`
    case 8:
      return `${digits}${baseTail}`
    case 32:
      return digits.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5')
    default:
      throw new Error(`Invalid UUID length: ${text}`)
  }
}

/** The form in which Bluetooth libraries take a UUID: 4 digits on the base UUID, else 32. */
export function shortUuid(normalized: string): string {
  return normalized.startsWith('0000') && normalized.endsWith(baseTail)
    ? normalized.slice(4, 8)
    : normalized.replaceAll('-', '')
}

const onBase = (digits: string) => `0000${digits}${baseTail}`

export const GattUuid = {
  FitnessMachine: onBase('1826'),
  CyclingPower: onBase('1818'),
  CyclingSpeedCadence: onBase('1816'),
  HeartRate: onBase('180d'),
  DeviceInformation: onBase('180a'),
  Battery: onBase('180f'),
  FitnessMachineFeature: onBase('2acc'),
  IndoorBikeData: onBase('2ad2'),
  FitnessMachineControlPoint: onBase('2ad9'),
  FitnessMachineStatus: onBase('2ada'),
  SupportedPowerRange: onBase('2ad8'),
  SupportedResistanceRange: onBase('2ad6'),
  CyclingPowerMeasurement: onBase('2a63'),
  CyclingPowerFeature: onBase('2a65'),
  CyclingPowerControlPoint: onBase('2a66'),
  CscMeasurement: onBase('2a5b'),
  CscFeature: onBase('2a5c'),
  HeartRateMeasurement: onBase('2a37'),
  BodySensorLocation: onBase('2a38'),
  ManufacturerNameString: onBase('2a29'),
  ModelNumberString: onBase('2a24'),
  FirmwareRevisionString: onBase('2a26'),
  BatteryLevel: onBase('2a19'),
} as const
