/**
 * Turns GATT values into text: spaced lower-case hex pairs for raw bytes, or decoded UTF-8 without
 * its zero padding.
 */
const hexOfByte = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'))

export function toHex(bytes: Uint8Array): string {
  let text = ''
  for (const byte of bytes) text += text === '' ? hexOfByte[byte] : ` ${hexOfByte[byte]}`
  return text
}

/** Devices pad their texts with zero bytes. */
export function decodeGattString(bytes: Uint8Array): string {
  let end = bytes.length
  // trim() does not remove zero characters, so they are cut off here; zeros inside the text stay.
  while (end > 0 && bytes[end - 1] === 0) end -= 1
  return new TextDecoder().decode(bytes.subarray(0, end)).trim()
}
