import { promisify } from 'node:util'
import { gunzip, inflateRaw } from 'node:zlib'
import { recordOf } from '#core/base/unknown-values.ts'

/** A day's ride as a track, the longest of all files. A few bytes of a made-up one could otherwise fill the memory. */
export const maxUnpackedBytes = 30_000_000

const unpack = { gzip: promisify(gunzip), 'deflate-raw': promisify(inflateRaw) } as const

/** Fails in words for the rider, and as soon as the bytes grow beyond the limit. */
export async function decompressBytes(
  bytes: Uint8Array,
  kind: keyof typeof unpack,
  maxBytes = maxUnpackedBytes,
): Promise<Uint8Array> {
  try {
    return await unpack[kind](bytes, { maxOutputLength: Math.max(1, Math.min(maxBytes, maxUnpackedBytes)) })
  } catch (error) {
    const isTooLarge = recordOf(error)?.code === 'ERR_BUFFER_TOO_LARGE'
    const reason = isTooLarge
      ? 'It unpacks to more than it should.'
      : 'The file is damaged. Download it again.'
    throw new Error(reason, { cause: error })
  }
}

export function isGzip(bytes: Uint8Array): boolean {
  return bytes.length > 2 && bytes[0] === 0x1f && bytes[1] === 0x8b
}
