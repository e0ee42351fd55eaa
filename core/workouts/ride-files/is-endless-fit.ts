import { type FitDefinition, readFitDefinition } from './fit-definition.ts'

/**
 * A day's ride with thirty readings a second. Decoding holds the process for as long as there are values, and a damaged
 * file may have one in every byte.
 */
const mostValues = 3_000_000
/** A definition takes the decoder longer than the messages that follow it. */
const definitionCost = 4

/** Whether a file holds more than any ride has. Takes a small part of the time that decoding would. */
export function isEndlessFit(bytes: Uint8Array): boolean {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  let values = 0
  try {
    // a file may be several, one after the other
    for (let start = 0; start < bytes.length; ) {
      const headerSize = view.getUint8(start)
      const end = start + headerSize + view.getUint32(start + 4, true)
      const definitions: FitDefinition[] = []
      for (let at = start + headerSize; at < end; ) {
        const header = view.getUint8(at)
        if ((header & 0xc0) === 0x40) {
          const definition = readFitDefinition(bytes, view, at)
          definitions[header & 0x0f] = definition
          values += definitionCost * (1 + definition.fields)
          at += definition.bytes.length
        } else {
          const definition = definitions[header & 0x80 ? (header >> 5) & 0x03 : header & 0x0f]
          // the decoder gets no further either
          if (!definition) return false
          values += 1 + definition.fields
          at += 1 + definition.dataSize
        }
        if (values > mostValues) return true
      }
      start = end + 2
    }
  } catch {
    // it ends too early, which the decoder tells
  }
  return false
}
