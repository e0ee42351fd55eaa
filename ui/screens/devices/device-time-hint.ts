import { formatRelativeDay } from '#core/base/day-words.ts'
import { type Day, type Instant, localDateOf } from '#core/base/days.ts'
import type { PairedDevice } from '#core/devices/records.ts'

/** When a lost device was last there, or when one that can be calibrated last was. */
export function deviceTimeHint(
  device: Pick<PairedDevice, 'connection' | 'lastConnectedAt' | 'calibratedAt'>,
  calibrates: boolean,
  today: Day,
): string | undefined {
  const dayWords = (instant: Instant) => formatRelativeDay(localDateOf(instant), today)
  const isLost = device.connection === 'disconnected' || device.connection === 'reconnecting'
  if (isLost && device.lastConnectedAt) return `Last connected ${dayWords(device.lastConnectedAt)}`
  if (!calibrates) return undefined
  return device.calibratedAt ? `Calibrated ${dayWords(device.calibratedAt)}` : 'Not calibrated in Ormelo yet'
}
