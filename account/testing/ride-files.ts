import { crc32, deflateRawSync } from 'node:zlib'
import { Encoder, Profile } from '@garmin/fitsdk'

export interface FitFileOptions {
  /** Milliseconds since 1970. */
  readonly startedAt: number
  readonly seconds?: number
  readonly watts?: number
  readonly sport?: string
  readonly subSport?: string
  readonly ftpWatts?: number
  readonly hasPositions?: boolean
}

/** A ride file as a bicycle computer writes it. */
export function fitFile({
  startedAt,
  seconds = 60,
  watts = 200,
  sport = 'cycling',
  subSport = 'generic',
  ftpWatts,
  hasPositions = false,
}: FitFileOptions): Uint8Array {
  const encoder = new Encoder()
  const write = (mesgNum = 0, message: object) => encoder.writeMesg({ mesgNum, ...message })
  const at = (second: number) => new Date(startedAt + second * 1000)
  write(Profile.MesgNum.FILE_ID, { type: 'activity', timeCreated: at(0) })
  for (let second = 0; second < seconds; second += 1) {
    write(Profile.MesgNum.RECORD, {
      timestamp: at(second),
      power: watts + (second % 5),
      heartRate: 140,
      cadence: 90,
      ...(hasPositions ? { positionLat: 600_000_000 + second * 1000, positionLong: 100_000_000 } : {}),
    })
  }
  write(Profile.MesgNum.SESSION, {
    timestamp: at(seconds),
    startTime: at(0),
    sport,
    subSport,
    ...(ftpWatts === undefined ? {} : { thresholdPower: ftpWatts }),
  })
  return encoder.close()
}

export interface ZipOptions {
  readonly comment?: string
  /** Writes sizes and places as archives of more than 4 GB do. */
  readonly wide?: boolean
  /** What the directory says of an entry's size, in place of the truth. */
  readonly statedSize?: number
  readonly method?: number
}

/** An archive of the given files, every second of them packed. */
export function zipFile(
  files: Readonly<Record<string, string | Uint8Array>>,
  { comment = '', wide = false, statedSize, method: givenMethod }: ZipOptions = {},
): Uint8Array {
  const parts: Buffer[] = []
  const directory: Buffer[] = []
  let offset = 0
  Object.entries(files).forEach(([name, content], index) => {
    const bytes = Buffer.from(content as string)
    const method = givenMethod ?? (index % 2 === 0 ? 8 : 0)
    const data = method === 8 ? deflateRawSync(bytes) : bytes
    const nameBytes = Buffer.from(name)
    const local = Buffer.alloc(30)
    local.writeUInt32LE(0x04034b50, 0)
    local.writeUInt16LE(method, 8)
    local.writeUInt16LE(nameBytes.length, 26)

    const size = statedSize ?? bytes.length
    const header = Buffer.alloc(46)
    header.writeUInt32LE(0x02014b50, 0)
    header.writeUInt16LE(method, 10)
    header.writeUInt32LE(crc32(bytes), 16)
    header.writeUInt32LE(wide ? 0xffff_ffff : data.length, 20)
    header.writeUInt32LE(wide ? 0xffff_ffff : size, 24)
    header.writeUInt16LE(nameBytes.length, 28)
    header.writeUInt32LE(wide ? 0xffff_ffff : offset, 42)
    const extra = wide ? wideExtra([size, data.length, offset]) : Buffer.alloc(0)
    header.writeUInt16LE(extra.length, 30)
    directory.push(header, nameBytes, extra)
    parts.push(local, nameBytes, data)
    offset += local.length + nameBytes.length + data.length
  })
  const list = Buffer.concat(directory)
  const count = Object.keys(files).length
  const end = Buffer.alloc(22)
  end.writeUInt32LE(0x06054b50, 0)
  end.writeUInt16LE(wide ? 0xffff : count, 10)
  end.writeUInt32LE(wide ? 0xffff_ffff : list.length, 12)
  end.writeUInt32LE(wide ? 0xffff_ffff : offset, 16)
  end.writeUInt16LE(comment.length, 20)
  const wideEnd = wide ? [wideEndOf(count, list.length, offset)] : []
  return new Uint8Array(Buffer.concat([...parts, list, ...wideEnd, end, Buffer.from(comment)]))
}

function wideExtra(values: readonly number[]): Buffer {
  const extra = Buffer.alloc(4 + values.length * 8)
  extra.writeUInt16LE(1, 0)
  extra.writeUInt16LE(values.length * 8, 2)
  for (const [index, value] of values.entries()) extra.writeBigUInt64LE(BigInt(value), 4 + index * 8)
  return extra
}

function wideEndOf(count: number, size: number, offset: number): Buffer {
  const record = Buffer.alloc(56)
  record.writeUInt32LE(0x06064b50, 0)
  record.writeBigUInt64LE(BigInt(count), 32)
  record.writeBigUInt64LE(BigInt(size), 40)
  record.writeBigUInt64LE(BigInt(offset), 48)
  const locator = Buffer.alloc(20)
  locator.writeUInt32LE(0x07064b50, 0)
  locator.writeBigUInt64LE(BigInt(offset + size), 8)
  return Buffer.concat([record, locator])
}
