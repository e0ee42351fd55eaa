import type { DeviceConnection, DeviceKind } from '#core/devices/records.ts'
import type { StatusTone } from '../../kit/StatusChip.tsx'

const kinds: Readonly<Record<DeviceKind, { readonly word: string; readonly supplies: readonly string[] }>> = {
  trainer: { word: 'Smart trainer', supplies: ['power', 'cadence', 'speed'] },
  powerMeter: { word: 'Power meter', supplies: ['power', 'cadence'] },
  heartRate: { word: 'Heart-rate strap', supplies: ['heart rate'] },
  speedCadence: { word: 'Speed/cadence sensor', supplies: ['speed', 'cadence'] },
  controller: { word: 'Controller', supplies: ['buttons'] },
  unknown: { word: 'Bluetooth device', supplies: [] },
}

export const connectionWords: Readonly<Record<DeviceConnection, string>> = {
  connecting: 'Connecting…',
  connected: 'Connected',
  reconnecting: 'Reconnecting…',
  disconnected: 'Disconnected',
  idle: 'Not connected',
}

export const connectionTones: Readonly<Record<DeviceConnection, StatusTone>> = {
  connecting: 'working',
  connected: 'settled',
  reconnecting: 'working',
  disconnected: 'problem',
  idle: 'quiet',
}

export const notThereHint = 'Check it’s on, awake and not connected to another app.'
export const notSeenHint = `Don’t see it? ${notThereHint}`

export function kindWord([first = 'unknown']: readonly DeviceKind[]): string {
  return kinds[first].word
}

/** `Smart trainer · power, cadence, speed` */
export function kindSummary(all: readonly DeviceKind[]): string {
  const supplies = new Set(all.flatMap((kind) => kinds[kind].supplies))
  return supplies.size === 0 ? kindWord(all) : `${kindWord(all)} · ${[...supplies].join(', ')}`
}
