import { recordOf } from '#core/base/unknown-values.ts'
import type { PowerMessage } from '#core/devices/messages.ts'

export function isShutdownMessage(message: unknown): boolean {
  return recordOf(message)?.type === 'shutdown'
}

export function readPowerMessage(message: unknown): PowerMessage['power'] | undefined {
  const record = recordOf(message)
  const power = record?.type === 'power' ? record.power : undefined
  return power === 'sleep' || power === 'wake' ? power : undefined
}
