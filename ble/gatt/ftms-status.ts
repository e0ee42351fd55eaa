/*
 * Decodes the notifications in which a trainer reports a change of its state or targets. The first
 * byte chooses the case, and each case reads its own parameters in its own width and scale. An
 * opcode or spin-down status that is not known becomes type unknown with its raw bytes, while a
 * known message that is cut short fails in the reader. The reading of a speed range is shared with
 * the reply to a spin-down command.
 */
import type { SpeedRange } from '#core/devices/records.ts'
import { ByteReader } from './byte-reader.ts'

/**
 * These numbers are not those of the control point commands: 0x08 reports a new target power here,
 * but is stop or pause there.
 */
export const FtmsStatusOpcode = {
  Reset: 0x01,
  StoppedOrPausedByUser: 0x02,
  StoppedBySafetyKey: 0x03,
  StartedOrResumedByUser: 0x04,
  TargetSpeedChanged: 0x05,
  TargetInclinationChanged: 0x06,
  TargetResistanceChanged: 0x07,
  TargetPowerChanged: 0x08,
  WheelCircumferenceChanged: 0x13,
  SpinDownStatus: 0x14,
  TargetCadenceChanged: 0x15,
  ControlPermissionLost: 0xff,
} as const

export type SpinDownStatus = 'requested' | 'success' | 'error' | 'stopPedaling'

type FitnessMachineStatus =
  | { readonly type: 'reset' | 'stoppedBySafetyKey' | 'startedOrResumed' | 'controlPermissionLost' }
  | {
      readonly type: 'stoppedOrPaused'
      /**
       * Kept raw, so that a value behind the reason other can still be told.
       */
      readonly parameter: number
      readonly reason: 'stop' | 'pause' | 'other'
    }
  | { readonly type: 'targetSpeedChanged'; readonly kph: number }
  | { readonly type: 'targetInclinationChanged'; readonly percent: number }
  | { readonly type: 'targetResistanceChanged'; readonly level: number }
  | { readonly type: 'targetPowerChanged'; readonly watts: number }
  | { readonly type: 'wheelCircumferenceChanged'; readonly millimetres: number }
  | { readonly type: 'spinDown'; readonly status: SpinDownStatus; readonly targetSpeedKph?: SpeedRange }
  | { readonly type: 'targetCadenceChanged'; readonly rpm: number }
  | { readonly type: 'unknown'; readonly opcode: number; readonly data: Uint8Array }

/**
 * A number outside 1 to 4 finds no entry, which the parser turns into type unknown.
 */
const spinDownStatuses: Readonly<Record<number, SpinDownStatus>> = {
  1: 'requested',
  2: 'success',
  3: 'error',
  4: 'stopPedaling',
}

export function parseFitnessMachineStatus(bytes: Uint8Array): FitnessMachineStatus {
  const reader = new ByteReader(bytes, 'Fitness Machine Status')
  const opcode = reader.uint8()
  switch (opcode) {
    case FtmsStatusOpcode.Reset:
      return { type: 'reset' }
    case FtmsStatusOpcode.StoppedOrPausedByUser: {
      const parameter = reader.uint8()
      return {
        type: 'stoppedOrPaused',
        parameter,
        reason: parameter === 1 ? 'stop' : parameter === 2 ? 'pause' : 'other',
      }
    }
    case FtmsStatusOpcode.StoppedBySafetyKey:
      return { type: 'stoppedBySafetyKey' }
    case FtmsStatusOpcode.StartedOrResumedByUser:
      return { type: 'startedOrResumed' }
    case FtmsStatusOpcode.TargetSpeedChanged:
      // Sent in hundredths: c4 09 is 2500, so 25 km/h.
      return { type: 'targetSpeedChanged', kph: reader.uint16() / 100 }
    case FtmsStatusOpcode.TargetInclinationChanged:
      // Signed, as a slope can go downhill: a raw -25 is -2.5 %.
      return { type: 'targetInclinationChanged', percent: reader.int16() / 10 }
    case FtmsStatusOpcode.TargetResistanceChanged:
      // A single byte in tenths, so the highest level it can report is 25.5.
      return { type: 'targetResistanceChanged', level: reader.uint8() / 10 }
    case FtmsStatusOpcode.TargetPowerChanged:
      return { type: 'targetPowerChanged', watts: reader.int16() }
    case FtmsStatusOpcode.WheelCircumferenceChanged:
      // Sent in tenths of a millimetre: a raw 21050 is 2105 mm.
      return { type: 'wheelCircumferenceChanged', millimetres: reader.uint16() / 10 }
    case FtmsStatusOpcode.SpinDownStatus: {
      // Taken before the status byte is read, so that an unknown status is part of the data: 14 07
      // gives the data 07. This relies on rest() leaving the position where it is, as the status
      // is read from the same reader next.
      const data = reader.rest()
      const status = spinDownStatuses[reader.uint8()]
      if (!status) return { type: 'unknown', opcode, data }
      // Only a request carries speeds: b8 0b 80 0c is 3000 and 3200, so 30 to 32 km/h.
      const targetSpeedKph = status === 'requested' ? readSpeedRange(reader) : undefined
      // Without speeds the property is left out altogether, not set to undefined.
      return { type: 'spinDown', status, ...(targetSpeedKph ? { targetSpeedKph } : {}) }
    }
    case FtmsStatusOpcode.TargetCadenceChanged:
      // Sent in half revolutions: a raw 180 is 90 rpm.
      return { type: 'targetCadenceChanged', rpm: reader.uint16() / 2 }
    case FtmsStatusOpcode.ControlPermissionLost:
      return { type: 'controlPermissionLost' }
    default:
      return { type: 'unknown', opcode, data: reader.rest() }
  }
}

/** The speed to reach before coasting, from the answer to the start of a spin-down; some trainers leave it out. */
export function parseSpinDownTargetSpeed(parameters: Uint8Array): SpeedRange | undefined {
  return readSpeedRange(new ByteReader(parameters, 'Spin Down target speed'))
}

function readSpeedRange(reader: ByteReader): SpeedRange | undefined {
  // Checked up front so that absent or incomplete speeds give undefined instead of a parse error.
  if (reader.remaining < 4) return undefined
  return { min: reader.uint16() / 100, max: reader.uint16() / 100 }
}
