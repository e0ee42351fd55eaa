const encodedWord = /=\?([^?\s]+)\?([bq])\?([^?\s]*)\?=/gi

/** A ride's name as people read it: without mail encoding and without the file's ending. */
export function cleanRideName(text: string): string | undefined {
  const decoded = text.replace(encodedWord, (word, charset: string, form: string, encoded: string) => {
    try {
      const bytes = form.toLowerCase() === 'b' ? bytesOf(atob(encoded)) : quotedBytes(encoded)
      return new TextDecoder(charset).decode(bytes)
    } catch {
      return word
    }
  })
  return decoded.replace(/\.fit$/i, '').trim() || undefined
}

function quotedBytes(encoded: string): Uint8Array {
  return bytesOf(
    encoded
      .replaceAll('_', ' ')
      .replace(/=([0-9a-f]{2})/gi, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16))),
  )
}

function bytesOf(text: string): Uint8Array {
  return Uint8Array.from(text, (character) => character.charCodeAt(0))
}
