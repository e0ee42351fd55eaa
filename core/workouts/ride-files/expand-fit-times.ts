import { CrcCalculator } from '@garmin/fitsdk'
import { type FitDefinition, readFitDefinition, timeField } from './fit-definition.ts'

// Some recorders save bytes: a message's header holds the last five bits of its time in place of a time of its own.
// The decoder refuses such messages, so they are written out in full beforehand.

const uint32Type = 0x86
const offsetMask = 0x1f

/** The file with a time in every message; the same bytes when it has no short ones, or none that can be read. */
export function expandFitTimes(bytes: Uint8Array): Uint8Array {
  try {
    return expanded(bytes) ?? bytes
  } catch {
    // the decoder tells what is wrong with it
    return bytes
  }
}

function expanded(bytes: Uint8Array): Uint8Array | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const headerSize = view.getUint8(0)
  const end = headerSize + view.getUint32(4, true)
  const definitions = new Map<number, FitDefinition>()
  /** The kinds whose definition was last written with a time added to it. */
  const timed = new Set<number>()
  /** Begins with all that stands before the first short message: most files have none, and cost no pieces. */
  const pieces: Uint8Array[] = []
  let time = 0
  let hasShortTimes = false

  let at = headerSize
  while (at < end) {
    const header = view.getUint8(at)
    if ((header & 0xc0) === 0x40) {
      const kind = header & 0x0f
      const definition = readFitDefinition(bytes, view, at)
      definitions.set(kind, definition)
      timed.delete(kind)
      if (hasShortTimes) pieces.push(definition.bytes)
      at += definition.bytes.length
      continue
    }
    const isShort = (header & 0x80) !== 0
    const kind = isShort ? (header >> 5) & 0x03 : header & 0x0f
    const definition = definitions.get(kind)
    if (!definition) return undefined
    const { isLittleEndian, dataSize, timeAt } = definition
    if (timeAt !== undefined) time = view.getUint32(at + 1 + timeAt, isLittleEndian)
    else if (isShort) time += ((header & offsetMask) - time) & offsetMask

    if (isShort && !hasShortTimes) {
      pieces.push(bytes.subarray(headerSize, at))
      hasShortTimes = true
    }
    at += 1 + dataSize
    if (!hasShortTimes) continue

    const addsTime = isShort && timeAt === undefined
    if (addsTime !== timed.has(kind)) {
      pieces.push(addsTime ? withTime(definition.bytes) : definition.bytes)
      if (addsTime) timed.add(kind)
      else timed.delete(kind)
    }
    pieces.push(Uint8Array.of(kind))
    if (addsTime) pieces.push(uint32(time, isLittleEndian))
    pieces.push(bytes.subarray(at - dataSize, at))
  }
  // a new checksum would hide the damage
  if (!hasShortTimes || at !== end || view.getUint16(end, true) !== checksum(bytes.subarray(0, end))) {
    return undefined
  }
  return fitFileOf(bytes.subarray(0, headerSize), pieces, bytes.subarray(end + 2))
}

function withTime(definition: Uint8Array): Uint8Array {
  const [header, fields] = [definition.subarray(0, 5), definition.subarray(6)]
  return joined([header, Uint8Array.of(definition[5]! + 1, timeField, 4, uint32Type), fields])
}

function fitFileOf(header: Uint8Array, pieces: readonly Uint8Array[], rest: Uint8Array): Uint8Array {
  const data = joined(pieces)
  const newHeader = header.slice()
  newHeader.set(uint32(data.length, true), 4)
  // no checksum of its own: the one at the end covers the header too
  if (newHeader.length === 14) newHeader.fill(0, 12)
  const file = joined([newHeader, data])
  const sum = checksum(file)
  return joined([file, Uint8Array.of(sum & 0xff, sum >> 8), rest])
}

function checksum(bytes: Uint8Array): number {
  return CrcCalculator.calculateCRC(bytes, 0, bytes.length)
}

function uint32(value: number, isLittleEndian: boolean): Uint8Array {
  const bytes = new Uint8Array(4)
  new DataView(bytes.buffer).setUint32(0, value, isLittleEndian)
  return bytes
}

function joined(pieces: readonly Uint8Array[]): Uint8Array {
  const whole = new Uint8Array(pieces.reduce((size, piece) => size + piece.length, 0))
  let at = 0
  for (const piece of pieces) {
    whole.set(piece, at)
    at += piece.length
  }
  return whole
}
