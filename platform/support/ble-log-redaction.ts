import { GattUuid, normalizeUuid } from '#core/devices/uuids.ts'

interface RedactedLine {
  readonly hex: string
  readonly redacted: boolean
}

/** The fields that may follow the flags of a trainer's data, in their order, with the flag that announces each. */
const bikeDataFields = [
  // the speed is there when its flag is not set
  { bit: 0, bytes: 2, whenClear: true },
  { bit: 1, bytes: 2 },
  { bit: 2, bytes: 2 },
  { bit: 3, bytes: 2 },
  { bit: 4, bytes: 3 },
  { bit: 5, bytes: 2 },
  { bit: 6, bytes: 2 },
  { bit: 7, bytes: 2 },
  { bit: 8, bytes: 5, ofBody: true },
  { bit: 9, bytes: 1, ofBody: true },
  { bit: 10, bytes: 1, ofBody: true },
] as const satisfies readonly {
  readonly bit: number
  readonly bytes: number
  readonly whenClear?: true
  /** Energy, heart rate and metabolic rate are the rider's own matter. */
  readonly ofBody?: true
}[]
const flagBytes = 2

/** Masks what a trainer tells of the rider's body in a line of the Bluetooth log. */
export function redactBleLogLine(characteristic: string, direction: string, hex: string): RedactedLine {
  const unchanged = { hex, redacted: false }
  const bytes = hex.trim().split(/\s+/)
  if (direction !== 'rx' || bytes.length < flagBytes || !isBikeData(characteristic)) return unchanged
  const [low = '', high = ''] = bytes
  if (!/^[0-9a-f]{2}$/i.test(low) || !/^[0-9a-f]{2}$/i.test(high)) return unchanged

  const masked = bodyPositions(Number.parseInt(high + low, 16))
  const last = masked.at(-1)
  if (last === undefined) return unchanged
  // a line that ends early is not laid out as its flags say: only they are safe to show
  const isMasked = (position: number) =>
    bytes.length > last ? masked.includes(position) : position >= flagBytes
  return {
    hex: bytes.map((byte, position) => (isMasked(position) ? 'xx' : byte)).join(' '),
    redacted: true,
  }
}

function isBikeData(characteristic: string): boolean {
  try {
    return normalizeUuid(characteristic) === GattUuid.IndoorBikeData
  } catch {
    return false
  }
}

function bodyPositions(flags: number): number[] {
  const positions: number[] = []
  let offset = flagBytes
  for (const field of bikeDataFields) {
    const isSet = (flags & (1 << field.bit)) !== 0
    if (isSet === 'whenClear' in field) continue
    for (let end = offset + field.bytes; offset < end; offset += 1) {
      if ('ofBody' in field) positions.push(offset)
    }
  }
  return positions
}
