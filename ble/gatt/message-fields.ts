/*
 * Reads and writes messages in the wire format of Protocol Buffers, limited to varints of 32 bits.
 * readFields walks from key to key and collects varints and byte strings by field number;
 * firstVarint then picks a single number from them. Malformed input throws a ParseError, while a
 * number that cannot be written throws a RangeError.
 */
import { ParseError } from './byte-reader.ts'

type FieldValue =
  { readonly type: 'varint'; readonly value: number } | { readonly type: 'bytes'; readonly value: Uint8Array }

/** The values of each numbered field, in the order in which they came. */
type MessageFields = ReadonlyMap<number, readonly FieldValue[]>

/**
 * Five bytes hold 35 bits, the fewest that can carry a uint32.
 */
const longestVarint = 5
const maxUint32 = 0xffff_ffff
/**
 * Wire types of fixed size and their length in bytes. Such fields are stepped over, not kept.
 */
const fixedSizes: ReadonlyMap<number, number> = new Map([
  [1, 8],
  [5, 4],
])

export function readFields(bytes: Uint8Array): MessageFields {
  const fields = new Map<number, FieldValue[]>()
  let offset = 0
  const skip = (field: number, count: number) => {
    // Checked before moving on, as slice() would silently return fewer bytes than the message
    // promised.
    if (offset + count > bytes.length) throw new ParseError(`field ${field} runs past the end of the message`)
    offset += count
  }
  const keep = (field: number, value: FieldValue) => {
    const known = fields.get(field)
    if (known) known.push(value)
    else fields.set(field, [value])
  }
  while (offset < bytes.length) {
    const key = readVarint(bytes, offset)
    // The key holds the field number above three bits of wire type: 0x12 is 18, so field 2 of type
    // 2. Division keeps large keys positive where a shift would not.
    const field = Math.floor(key.value / 8)
    const wireType = key.value % 8
    if (field === 0) throw new ParseError(`field number 0 at offset ${offset}`)
    offset = key.next
    const fixedSize = fixedSizes.get(wireType)
    if (wireType === 0) {
      const { value, next } = readVarint(bytes, offset)
      offset = next
      keep(field, { type: 'varint', value })
    } else if (wireType === 2) {
      const length = readVarint(bytes, offset)
      offset = length.next
      const start = offset
      skip(field, length.value)
      keep(field, { type: 'bytes', value: bytes.slice(start, offset) })
    } else if (fixedSize !== undefined) {
      skip(field, fixedSize)
    } else {
      // The length of such a field is not known, so the next key could not be found.
      throw new ParseError(`unsupported wire type ${wireType} for field ${field}`)
    }
  }
  return fields
}

export function firstVarint(fields: MessageFields, field: number): number | undefined {
  // Later values of a repeated field are ignored, and a first value made of bytes gives undefined.
  const first = fields.get(field)?.[0]
  return first?.type === 'varint' ? first.value : undefined
}

/** Seven bits a byte, least significant first. JavaScript's shifts are signed, so the value is summed up. */
export function readVarint(
  bytes: Uint8Array,
  offset: number,
): { readonly value: number; readonly next: number } {
  let value = 0
  for (let index = 0; index < longestVarint; index += 1) {
    const byte = bytes[offset + index]
    if (byte === undefined) throw new ParseError(`varint truncated at offset ${offset}`)
    value += (byte & 0x7f) * 2 ** (7 * index)
    // The fifth byte can add up to 127 * 2 ** 28, which is beyond 32 bits.
    if (value > maxUint32) throw new ParseError(`varint at offset ${offset} exceeds 32 bits`)
    // A byte with a clear top bit is the last one.
    if (byte < 0x80) return { value, next: offset + index + 1 }
  }
  throw new ParseError(`varint at offset ${offset} is longer than ${longestVarint} bytes`)
}

export function writeVarint(value: number): Uint8Array {
  if (!(Number.isInteger(value) && value >= 0 && value <= maxUint32)) {
    throw new RangeError(`Not a uint32: ${value}`)
  }
  const bytes: number[] = []
  let rest = value
  // Writes the low seven bits first, with the top bit set while more follow: 250 becomes fa 01.
  // Zero skips the loop and is still written as one byte.
  while (rest >= 0x80) {
    bytes.push((rest % 0x80) + 0x80)
    rest = Math.floor(rest / 0x80)
  }
  return Uint8Array.of(...bytes, rest)
}
