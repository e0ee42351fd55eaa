import type { JsonValue } from '../records/fields.ts'

type EventData = { readonly [key: string]: JsonValue }

export const maxEventDataLength = 8000

/** Data that cannot be sent is replaced by a note of what was wrong with it. */
export function clampEventData(data: Readonly<Record<string, unknown>> | null | undefined): EventData | null {
  if (!data || Object.keys(data).length === 0) return null
  let text: string
  try {
    text = JSON.stringify(data)
  } catch {
    return { unreadable: true }
  }
  return text.length > maxEventDataLength ? { tooBig: true, characters: text.length } : JSON.parse(text)
}
