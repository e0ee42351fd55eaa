/*
 * Builds the commands for a trainer's control point and decodes its replies. A command is an
 * opcode followed by its parameters; a reply starts with ResponseCode, repeats the opcode it
 * answers and adds a result, for which the text functions have words. Values out of range are
 * treated in two ways: power is clamped to what fits, while resistance is refused with a
 * RangeError.
 */
import { clamp } from '#core/base/statistics.ts'
import { ByteReader } from './byte-reader.ts'
import { toHex } from './byte-text.ts'

export const FtmsOpcode = {
  RequestControl: 0x00,
  Reset: 0x01,
  SetTargetResistance: 0x04,
  SetTargetPower: 0x05,
  StartOrResume: 0x07,
  StopOrPause: 0x08,
  SpinDownControl: 0x13,
  ResponseCode: 0x80,
} as const

export const FtmsResult = {
  Success: 1,
  NotSupported: 2,
  InvalidParameter: 3,
  OperationFailed: 4,
  ControlNotPermitted: 5,
} as const

const opcodeNames: ReadonlyMap<number, string> = new Map([
  [FtmsOpcode.RequestControl, 'Request Control'],
  [FtmsOpcode.Reset, 'Reset'],
  [FtmsOpcode.SetTargetResistance, 'Set Target Resistance'],
  [FtmsOpcode.SetTargetPower, 'Set Target Power'],
  [FtmsOpcode.StartOrResume, 'Start or Resume'],
  [FtmsOpcode.StopOrPause, 'Stop or Pause'],
  [FtmsOpcode.SpinDownControl, 'Spin Down Control'],
])

const resultTexts: ReadonlyMap<number, string> = new Map([
  [FtmsResult.Success, 'success'],
  [FtmsResult.NotSupported, 'not supported by this trainer'],
  [FtmsResult.InvalidParameter, 'the trainer rejected the value'],
  [FtmsResult.OperationFailed, 'the trainer could not do that right now'],
  [FtmsResult.ControlNotPermitted, 'the app does not have control of the trainer'],
])

export function ftmsOpcodeName(opcode: number): string {
  // An opcode without a name still shows up in hex, such as opcode 0x20.
  return opcodeNames.get(opcode) ?? `opcode 0x${toHex(Uint8Array.of(opcode))}`
}

export function ftmsResultText(result: number): string {
  return resultTexts.get(result) ?? `unknown result 0x${toHex(Uint8Array.of(result))}`
}

const stopParameter = 0x01
const spinDownStart = 0x01
const spinDownIgnore = 0x02

/**
 * These arrays are shared by all who use them, and `as const` does not protect their bytes;
 * writing into one would change every later command.
 */
export const ftmsRequests = {
  requestControl: Uint8Array.of(FtmsOpcode.RequestControl),
  startOrResume: Uint8Array.of(FtmsOpcode.StartOrResume),
  stop: Uint8Array.of(FtmsOpcode.StopOrPause, stopParameter),
  spinDownStart: Uint8Array.of(FtmsOpcode.SpinDownControl, spinDownStart),
  spinDownIgnore: Uint8Array.of(FtmsOpcode.SpinDownControl, spinDownIgnore),
} as const

export function encodeSetTargetPower(watts: number): Uint8Array {
  const bytes = Uint8Array.of(FtmsOpcode.SetTargetPower, 0, 0)
  // The last argument asks for little-endian order. Without the clamp setInt16 would wrap around,
  // so 40000 W would turn negative; -40000 is sent as -32768, which is 00 80.
  new DataView(bytes.buffer).setInt16(1, clamp(Math.round(watts), -32_768, 32_767), true)
  return bytes
}

/** The command carries tenths in one byte. */
export const maxResistanceLevel = 25.5

export function encodeSetTargetResistance(level: number): Uint8Array {
  // Rounding comes before the range check, so 25.54 becomes 255 and passes, while 25.6 becomes 256
  // and is refused.
  const tenths = Math.round(level * 10)
  // Written as a negation so that NaN is caught as well: each comparison with it is false.
  // Unchecked, the byte array would store NaN as 0 and 256 as 0.
  if (!(tenths >= 0 && tenths <= maxResistanceLevel * 10)) {
    throw new RangeError(
      `Resistance level ${level} cannot be sent: FTMS carries levels from 0 to ${maxResistanceLevel}.`,
    )
  }
  return Uint8Array.of(FtmsOpcode.SetTargetResistance, tenths)
}

/** Some trainers read the level from two bytes, as they tell its range. */
export function encodeWideTargetResistance(level: number): Uint8Array {
  // The appended zero is the high byte of a little-endian number, so the level stays the same:
  // 25.5 becomes 04 ff 00. The range check is that of the narrow form.
  return Uint8Array.of(...encodeSetTargetResistance(level), 0)
}

export interface ControlPointResponse {
  readonly requestOpcode: number
  readonly result: number
  readonly parameters: Uint8Array
}

/** Nothing for a value that is not a response. */
export function parseControlPointResponse(bytes: Uint8Array): ControlPointResponse | undefined {
  const reader = new ByteReader(bytes, 'Fitness Machine Control Point response')
  if (reader.uint8() !== FtmsOpcode.ResponseCode) return undefined
  // The properties are read from left to right, so the parameters are what is left after both
  // bytes: 80 05 01 aa gives opcode 5, result 1 and aa.
  return { requestOpcode: reader.uint8(), result: reader.uint8(), parameters: reader.rest() }
}
