import { createHash } from 'node:crypto'

/** Of a text, or of a file as it is. */
export function sha256Hex(content: string | Uint8Array): string {
  return createHash('sha256').update(content).digest('hex')
}
