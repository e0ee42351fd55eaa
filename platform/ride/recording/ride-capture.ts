import { clipText } from '#core/base/clip-text.ts'
import { present } from '#core/base/present.ts'
import type { CapturedDevice, RideCapture } from '#core/contract/records/checkpoint-records.ts'
import { rideLimits } from '#core/contract/records/limits.ts'
import type { RideDeviceRole, RrVerdict, TrainerMode } from '#core/contract/records/ride-records.ts'
import type { LiveFrame, PairedDevice, PeripheralId, StrapVerdict } from '#core/devices/records.ts'
import { strapThresholds } from '#core/devices/strap-verdict.ts'
import { isPedalling } from '../trainer/pedalling.ts'

export const emptyCapture: RideCapture = {
  strap: { seconds: 0, secondsAfterSettled: 0, unsettledAfterSettled: 0, heartRateOnlySeconds: 0 },
  devices: [],
}

export interface CapturedSecond {
  /** The second of the ride. */
  readonly second: number
  readonly frame: LiveFrame | undefined
  readonly paired: readonly PairedDevice[]
  /** The trainer that the ride drives, and how. */
  readonly driven?: { readonly id: PeripheralId; readonly mode: TrainerMode } | undefined
}

export function captureSecond(
  capture: RideCapture,
  { second, frame, paired, driven }: CapturedSecond,
): RideCapture {
  const strap =
    frame?.strapVerdict && isPedalling(frame)
      ? strapSecond(capture.strap, frame.strapVerdict, second)
      : capture.strap
  const devices = withDevices(capture.devices, paired, [
    ['trainer', driven?.id],
    ['power', frame?.sources.power],
    ['heartRate', frame?.sources.heartRate],
    ['cadence', frame?.sources.cadence],
  ])
  const trainer = driven ? trainerSecond(capture.trainer, driven.mode) : capture.trainer
  return { strap, devices, ...(trainer ? { trainer } : {}) }
}

/** How far the strap's beats can be trusted over the whole ride. */
export function strapVerdictOf({ strap }: RideCapture): RrVerdict {
  const { seconds, settledSeconds, secondsAfterSettled, unsettledAfterSettled } = strap
  if (settledSeconds !== undefined) {
    return unsettledAfterSettled > strapThresholds.rideLosingShare * secondsAfterSettled
      ? 'losing_contact'
      : 'settled'
  }
  if (strap.heartRateOnlySeconds > 0) return 'heart_rate_only'
  return seconds >= settlingSeconds ? 'never_settled' : 'settling'
}

/** The mode ridden longer; nothing when the ride drove no trainer. */
export function riddenTrainerMode({ trainer }: RideCapture): TrainerMode | undefined {
  if (!trainer) return undefined
  return trainer.resistanceSeconds > trainer.ergSeconds ? 'resistance' : 'erg'
}

const settlingSeconds = 60

function strapSecond(
  strap: RideCapture['strap'],
  verdict: StrapVerdict,
  second: number,
): RideCapture['strap'] {
  const settledSeconds = strap.settledSeconds ?? (verdict === 'settled' ? second : undefined)
  const counted = {
    ...strap,
    seconds: strap.seconds + 1,
    heartRateOnlySeconds: strap.heartRateOnlySeconds + (verdict === 'heart_rate_only' ? 1 : 0),
  }
  if (settledSeconds === undefined) return counted
  return {
    ...counted,
    settledSeconds,
    secondsAfterSettled: strap.secondsAfterSettled + 1,
    unsettledAfterSettled: strap.unsettledAfterSettled + (verdict === 'settled' ? 0 : 1),
  }
}

function trainerSecond(trainer: RideCapture['trainer'], mode: TrainerMode): RideCapture['trainer'] {
  const { ergSeconds = 0, resistanceSeconds = 0 } = trainer ?? {}
  return {
    mode,
    ergSeconds: ergSeconds + (mode === 'erg' ? 1 : 0),
    resistanceSeconds: resistanceSeconds + (mode === 'resistance' ? 1 : 0),
  }
}

/** The same list as long as no device came with something new. */
function withDevices(
  devices: readonly CapturedDevice[],
  paired: readonly PairedDevice[],
  holders: readonly (readonly [role: RideDeviceRole, id: PeripheralId | undefined])[],
): readonly CapturedDevice[] {
  let known = devices
  for (const [role, id] of holders) {
    if (id !== undefined) known = withDevice(known, paired, role, id)
  }
  return known
}

function withDevice(
  known: readonly CapturedDevice[],
  paired: readonly PairedDevice[],
  role: RideDeviceRole,
  id: PeripheralId,
): readonly CapturedDevice[] {
  const captured = known.find((device) => device.id === id)
  if (captured?.roles.includes(role)) return known
  if (captured) {
    return known.map((device) =>
      device === captured ? { ...device, roles: [...device.roles, role] } : device,
    )
  }
  const device = paired.find((candidate) => candidate.id === id)
  return device && known.length < rideLimits.devices ? [...known, describe(device, role)] : known
}

function describe(
  { id, name, info, capabilities, calibratedAt }: PairedDevice,
  role: RideDeviceRole,
): CapturedDevice {
  const canCalibrate = capabilities.trainer?.spinDown === true || capabilities.canZeroOffset === true
  const { manufacturer, model, firmware } = info
  // a device may send more than a ride's record holds
  const clip = (text: string) => clipText(text, rideLimits.deviceTextLength)
  return present<CapturedDevice>({
    id,
    roles: [role],
    name: clip(name),
    manufacturer: manufacturer && clip(manufacturer),
    model: model && clip(model),
    firmware: firmware && clip(firmware),
    calibratedAt,
    canCalibrate,
  })
}
