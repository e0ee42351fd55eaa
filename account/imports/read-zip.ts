import { decompressBytes, maxUnpackedBytes } from './decompress.ts'

/** Bytes that can be read in pieces: an archive may be larger than the memory. */
interface ZipSource {
  readonly size: number
  /** Fewer bytes at the end of the source. */
  read(offset: number, length: number): Promise<Uint8Array>
}

export interface ZipEntry {
  readonly name: string
  readonly compressedSize: number
  readonly size: number
  readonly method: number
  /** Where the entry's own header begins. */
  readonly offset: number
}

export interface ZipArchive {
  readonly entries: readonly ZipEntry[]
  find(name: string): ZipEntry | undefined
  read(entry: ZipEntry): Promise<Uint8Array>
}

/** Why an archive can't be read, in words for the rider. */
class ZipError extends Error {
  override readonly name = 'ZipError'
}

const endRecord = { signature: 0x06054b50, size: 22 }
const endLocator = { signature: 0x07064b50, size: 20 }
const wideEndRecord = { signature: 0x06064b50, size: 56 }
const directoryHeader = { signature: 0x02014b50, size: 46 }
const entryHeader = { signature: 0x04034b50, size: 30 }
const longestComment = 65_535
/** Stands in a short field whose value is in the entry's extra data. */
const seeExtra = 0xffff_ffff

export function bytesSource(bytes: Uint8Array): ZipSource {
  return { size: bytes.length, read: async (offset, length) => bytes.subarray(offset, offset + length) }
}

/** Reads the list of entries, and each entry when it is asked for. */
export async function readZip(source: ZipSource): Promise<ZipArchive> {
  const { count, size, offset } = await readEnd(source)
  if (offset + size > source.size) throw new ZipError('The zip file is cut short.')
  if (size > maxUnpackedBytes) throw new ZipError('A damaged zip directory.')
  const entries = readDirectory(Buffer.from(await source.read(offset, size)), count)
  const byName = new Map(entries.map((entry) => [entry.name, entry]))
  return { entries, find: (name) => byName.get(name), read: (entry) => readEntry(source, entry) }
}

interface DirectoryPlace {
  readonly count: number
  readonly size: number
  readonly offset: number
}

async function readEnd(source: ZipSource): Promise<DirectoryPlace> {
  if (source.size < endRecord.size) throw new ZipError('Not a zip file.')
  const readLast = async (length: number) =>
    Buffer.from(await source.read(Math.max(0, source.size - length), Math.min(length, source.size)))
  let tail = await readLast(endRecord.size + endLocator.size)
  if (!hasSignature(tail, tail.length - endRecord.size, endRecord.signature)) {
    tail = await readLast(endRecord.size + longestComment)
  }
  let end = tail.length - endRecord.size
  while (end >= 0 && !hasSignature(tail, end, endRecord.signature)) end -= 1
  if (end < 0) throw new ZipError('Not a zip file.')

  const locator = end - endLocator.size
  if (!hasSignature(tail, locator, endLocator.signature)) {
    return {
      count: tail.readUInt16LE(end + 10),
      size: tail.readUInt32LE(end + 12),
      offset: tail.readUInt32LE(end + 16),
    }
  }
  const wide = Buffer.from(await source.read(wideNumber(tail, locator + 8), wideEndRecord.size))
  if (wide.length < wideEndRecord.size || !hasSignature(wide, 0, wideEndRecord.signature)) {
    throw new ZipError('A damaged zip64 record.')
  }
  return { count: wideNumber(wide, 32), size: wideNumber(wide, 40), offset: wideNumber(wide, 48) }
}

function readDirectory(directory: Buffer, count: number): readonly ZipEntry[] {
  const entries: ZipEntry[] = []
  let at = 0
  for (let index = 0; index < count; index += 1) {
    if (
      directory.length - at < directoryHeader.size ||
      !hasSignature(directory, at, directoryHeader.signature)
    ) {
      throw new ZipError('A damaged zip directory.')
    }
    const nameEnd = at + directoryHeader.size + directory.readUInt16LE(at + 28)
    const extraEnd = nameEnd + directory.readUInt16LE(at + 30)
    const short = {
      size: directory.readUInt32LE(at + 24),
      compressedSize: directory.readUInt32LE(at + 20),
      offset: directory.readUInt32LE(at + 42),
    }
    entries.push({
      name: directory.toString('utf8', at + directoryHeader.size, nameEnd),
      method: directory.readUInt16LE(at + 10),
      ...short,
      ...wideFields(directory.subarray(nameEnd, extraEnd), short),
    })
    at = extraEnd + directory.readUInt16LE(at + 32)
  }
  return entries
}

/** The numbers that the short fields can't hold, in the order of the given ones. */
function wideFields<Short extends Readonly<Record<string, number>>>(
  extra: Buffer,
  short: Short,
): Partial<Record<keyof Short, number>> {
  const wide: Partial<Record<keyof Short, number>> = {}
  for (let at = 0; at + 4 <= extra.length; at += 4 + extra.readUInt16LE(at + 2)) {
    if (extra.readUInt16LE(at) !== 1) continue
    let value = at + 4
    for (const name in short) {
      if (short[name] !== seeExtra) continue
      if (value + 8 > extra.length) throw new ZipError('A damaged zip directory.')
      wide[name] = wideNumber(extra, value)
      value += 8
    }
  }
  return wide
}

async function readEntry(source: ZipSource, entry: ZipEntry): Promise<Uint8Array> {
  const { name, offset, compressedSize, size, method } = entry
  const header = Buffer.from(await source.read(offset, entryHeader.size))
  if (header.length < entryHeader.size || !hasSignature(header, 0, entryHeader.signature)) {
    throw new ZipError(`A damaged entry: ${name}.`)
  }
  const start = offset + entryHeader.size + header.readUInt16LE(26) + header.readUInt16LE(28)
  if (start + compressedSize > source.size) throw new ZipError(`${name} is cut short.`)
  if (compressedSize > maxUnpackedBytes) throw new ZipError(`${name} is too large.`)
  const bytes = await source.read(start, compressedSize)
  if (bytes.length < compressedSize) throw new ZipError(`${name} is cut short.`)
  if (method === 0) return bytes
  if (method === 8) return decompressBytes(bytes, 'deflate-raw', size)
  throw new ZipError(`${name} is packed in a way Ormelo cannot read.`)
}

function hasSignature(bytes: Buffer, at: number, signature: number): boolean {
  return at >= 0 && at + 4 <= bytes.length && bytes.readUInt32LE(at) === signature
}

function wideNumber(bytes: Buffer, at: number): number {
  return Number(bytes.readBigUInt64LE(at))
}
