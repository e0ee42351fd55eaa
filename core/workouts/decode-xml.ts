const wideStarts = [
  { bytes: [0xff, 0xfe], encoding: 'utf-16le' },
  { bytes: [0xfe, 0xff], encoding: 'utf-16be' },
  // without a mark, the declaration's first character tells
  { bytes: [0x3c, 0x00], encoding: 'utf-16le' },
  { bytes: [0x00, 0x3c], encoding: 'utf-16be' },
]

/** The text of an XML file, in the encoding that its first bytes or its declaration name. */
export function decodeXml(bytes: Uint8Array): string {
  const wide = wideStarts.find((start) => start.bytes.every((byte, index) => bytes[index] === byte))
  if (wide) return new TextDecoder(wide.encoding).decode(bytes)
  // programs that declare another encoding than they write, or none, write one of these
  return (
    decoded(bytes, 'utf-8') ??
    decoded(bytes, declaredEncoding(bytes)) ??
    new TextDecoder('latin1').decode(bytes)
  )
}

function decoded(bytes: Uint8Array, encoding: string): string | undefined {
  try {
    return new TextDecoder(encoding, { fatal: true }).decode(bytes)
  } catch {
    return undefined
  }
}

function declaredEncoding(bytes: Uint8Array): string {
  const declaration = new TextDecoder('latin1').decode(bytes.subarray(0, 200))
  return /^<\?xml[^>]*?\sencoding\s*=\s*["']([^"']+)["']/.exec(declaration)?.[1] ?? ''
}
