import type { RideDevice } from '../../contract/records/ride-records.ts'
import type { EvidencePowerSource } from '../../contract/records/ride-views.ts'

/** What measured a ride's power: the power meter, else the trainer. */
export function calibrationSourceOf(devices: readonly RideDevice[]): EvidencePowerSource | undefined {
  const source =
    devices.find((device) => device.roles.includes('power')) ??
    devices.find((device) => device.roles.includes('trainer'))
  if (!source) return undefined
  const { name, calibratedAt, canCalibrate = false } = source
  // by name alone: maker and model are not read on every ride, and a missing one is no other device
  return { sourceKey: name, ...(calibratedAt ? { calibratedAt } : {}), canCalibrate }
}
