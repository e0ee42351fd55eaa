/*
 * Translates controller frames into typed values and back. The first byte is the opcode; what
 * follows is either kept raw or read as numbered message fields, and the frame builders write
 * those same fields. Button state travels as a 32-bit mask with a cleared bit for a pressed
 * button, so the two mask functions have to keep to the same ButtonBit table.
 */
import { type ControllerButton, type ControllerSide, controllerButtons } from '#core/devices/records.ts'
import { normalizeUuid } from '#core/devices/uuids.ts'
import { ParseError } from './byte-reader.ts'
import { firstVarint, readFields, writeVarint } from './message-fields.ts'

export const ZwiftUuid = {
  Service: normalizeUuid('fc82'),
  LegacyService: '00000001-19ca-4651-86e5-fa29dcdd09d1',
  /** Buttons, idle frames and battery, from the controller. */
  Async: '00000002-19ca-4651-86e5-fa29dcdd09d1',
  /** What the app writes. */
  SyncRx: '00000003-19ca-4651-86e5-fa29dcdd09d1',
  /** What the controller replies. */
  SyncTx: '00000004-19ca-4651-86e5-fa29dcdd09d1',
} as const

export const ZwiftOpcode = {
  Get: 0x00,
  Idle: 0x15,
  Battery: 0x19,
  ControllerNotification: 0x23,
  GetResponse: 0x3c,
  RideOn: 0x52,
  LostControl: 0xfe,
  Vendor: 0xff,
} as const

/** The bit is clear while its button is pressed. */
const ButtonBit: Readonly<Record<ControllerButton, number>> = {
  left: 0x1,
  up: 0x2,
  right: 0x4,
  down: 0x8,
  a: 0x10,
  b: 0x20,
  y: 0x40,
  z: 0x80,
  minus: 0x100,
  plus: 0x1000,
}

/**
 * All 32 bits set. It is the starting point for building a mask and the reading of a notification
 * without one.
 */
const nothingPressed = 0xffff_ffff
const rideOn = new TextEncoder().encode('RideOn')

/**
 * isGreeting compares only the letters, so the two bytes behind them may differ in a reply.
 */
export const greetingFrame = Uint8Array.of(...rideOn, 0x02, 0x03)
export const keepAliveFrame = Uint8Array.of(ZwiftOpcode.Get, 0x08, 0x10)

const buttonsOfSide: Readonly<Record<ControllerSide, readonly ControllerButton[]>> = {
  right: ['plus', 'a', 'b', 'y', 'z'],
  left: ['minus', 'up', 'down', 'left', 'right'],
}

export function buttonsForSide(side: ControllerSide | 'unknown' | undefined): readonly ControllerButton[] {
  // A side that is not known gets the full list, so no button is left out by mistake.
  return side === 'left' || side === 'right' ? buttonsOfSide[side] : controllerButtons
}

function pressedFromBitmap(bitmap: number): readonly ControllerButton[] {
  // The result has the order of controllerButtons, whatever order the buttons were pressed in. For
  // 0xfffffffe only bit 0x1 is clear, which gives left.
  return controllerButtons.filter((button) => (bitmap & ButtonBit[button]) === 0)
}

export function bitmapFromPressed(pressed: Iterable<ControllerButton>): number {
  let bitmap = nothingPressed
  // For left and z this clears 0x1 and 0x80 and leaves 0xffffff7e, which JavaScript holds as -130
  // until the shift below.
  for (const button of pressed) bitmap &= ~ButtonBit[button]
  // the bit operators leave a signed number behind
  return bitmap >>> 0
}

export type ControllerFrame =
  | { readonly type: 'buttons'; readonly bitmap: number; readonly pressed: readonly ControllerButton[] }
  | { readonly type: 'battery'; readonly percent: number }
  | { readonly type: 'idle' | 'lostControl' }
  | { readonly type: 'rideOn' | 'getResponse' | 'vendor'; readonly body: Uint8Array }
  | { readonly type: 'unknown'; readonly opcode: number; readonly body: Uint8Array }

export function parseZwiftFrame(bytes: Uint8Array): ControllerFrame {
  const opcode = bytes[0]
  if (opcode === undefined) throw new ParseError('empty Zwift frame')
  const body = bytes.slice(1)
  switch (opcode) {
    case ZwiftOpcode.ControllerNotification: {
      // A notification without field 1, or with bytes in it, counts as all buttons released.
      const bitmap = firstVarint(readFields(body), 1) ?? nothingPressed
      return { type: 'buttons', bitmap, pressed: pressedFromBitmap(bitmap) }
    }
    case ZwiftOpcode.Idle:
      return { type: 'idle' }
    case ZwiftOpcode.Battery:
      return { type: 'battery', percent: parseBatteryFrame(body) }
    case ZwiftOpcode.RideOn:
      // The opcode 0x52 is also the letter R, so the check and the cut below count from the start
      // of the whole frame, not of the body.
      return isGreeting(bytes)
        ? { type: 'rideOn', body: bytes.slice(rideOn.length) }
        : { type: 'unknown', opcode, body }
    case ZwiftOpcode.GetResponse:
      return { type: 'getResponse', body }
    case ZwiftOpcode.LostControl:
      return { type: 'lostControl' }
    case ZwiftOpcode.Vendor:
      return { type: 'vendor', body }
    default:
      return { type: 'unknown', opcode, body }
  }
}

export function isGreeting(bytes: Uint8Array): boolean {
  // Input shorter than the greeting fails too, as a missing byte is undefined and equals no
  // letter.
  return rideOn.every((letter, index) => bytes[index] === letter)
}

/** Older firmware sends two plain bytes, newer firmware a message field. */
function parseBatteryFrame(body: Uint8Array): number {
  // The plain form has to be told first: in 00 56 the zero would be read as field number 0, which
  // readFields rejects. Both 00 56 and 10 56 give 86.
  const percent = body.length === 2 && body[0] === 0 ? body[1] : firstVarint(readFields(body), 2)
  if (percent === undefined) throw new ParseError('battery frame has no percentage')
  if (percent > 100) throw new ParseError(`battery frame says ${percent} %`)
  return percent
}

export function buttonsFrame(bitmap: number): Uint8Array {
  // 0x08 is the key of field 1 as a varint (1 * 8 + 0). The shift turns a signed mask into its
  // unsigned value, as writeVarint throws on negative numbers.
  return Uint8Array.of(ZwiftOpcode.ControllerNotification, 0x08, ...writeVarint(bitmap >>> 0))
}

export function batteryFrame(percent: number): Uint8Array {
  // 0x10 is the key of field 2 as a varint, the field that parseBatteryFrame looks for.
  return Uint8Array.of(ZwiftOpcode.Battery, 0x10, ...writeVarint(percent))
}
