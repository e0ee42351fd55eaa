import { bytesToBase64 } from '#core/base/base64.ts'
import type { ProblemReport } from '#core/contract/records/activity-records.ts'
import type { ByteLogEntry } from '#core/devices/records.ts'
import { normalizeUuid } from '#core/devices/uuids.ts'
import { redactBleLogLine } from './ble-log-redaction.ts'

const maxChars = 4_000_000
/** Measurement, sensor location and control point: the heart is no matter of a report. */
const heartRateCharacteristics = ['2a37', '2a38', '2a39'].map(normalizeUuid)

/** Packs the log for a report. Of one that stays too long, only the newer part is kept. */
export async function packByteLog(
  entries: readonly ByteLogEntry[],
  nameOf: (deviceId: string) => string,
): Promise<ProblemReport['byteLog']> {
  let lines = entries.filter(isNotOfHeart).map(({ at, deviceId, direction, characteristic, hex }) => ({
    at,
    device: nameOf(deviceId),
    direction,
    characteristic,
    hex: redactBleLogLine(characteristic, direction, hex).hex,
  }))
  let gzipBase64 = await gzipText(JSON.stringify(lines))
  while (gzipBase64.length > maxChars && lines.length > 0) {
    lines = lines.slice(Math.ceil(lines.length / 2))
    gzipBase64 = await gzipText(JSON.stringify(lines))
  }
  return { gzipBase64, entries: lines.length }
}

function isNotOfHeart({ characteristic }: ByteLogEntry): boolean {
  try {
    return !heartRateCharacteristics.includes(normalizeUuid(characteristic))
  } catch {
    return true
  }
}

async function gzipText(text: string): Promise<string> {
  const packed = new Blob([text]).stream().pipeThrough(new CompressionStream('gzip'))
  return bytesToBase64(new Uint8Array(await new Response(packed).arrayBuffer()))
}
