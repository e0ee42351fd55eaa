import type { ByteLogEntry } from '#core/devices/records.ts'

/** The log as it is copied and exported, one line for each entry. */
export function byteLogText(
  entries: readonly ByteLogEntry[],
  nameOf: (deviceId: string) => string = (deviceId) => deviceId,
): string {
  return entries
    .map((entry) =>
      [
        new Date(entry.at).toISOString(),
        entry.direction.toUpperCase(),
        nameOf(entry.deviceId),
        entry.characteristic,
        entry.hex,
      ].join('  '),
    )
    .join('\n')
}

export function byteLogFileName(moment: Date): string {
  const two = (value: number) => String(value).padStart(2, '0')
  const day = `${moment.getFullYear()}${two(moment.getMonth() + 1)}${two(moment.getDate())}`
  const time = [moment.getHours(), moment.getMinutes(), moment.getSeconds()].map(two).join('')
  return `ormelo-byte-log-${day}-${time}.txt`
}

/** The local time of day with milliseconds. */
export function byteLogTime(ms: number): string {
  const moment = new Date(ms)
  const two = (value: number) => String(value).padStart(2, '0')
  const clock = [moment.getHours(), moment.getMinutes(), moment.getSeconds()].map(two).join(':')
  return `${clock}.${String(moment.getMilliseconds()).padStart(3, '0')}`
}
