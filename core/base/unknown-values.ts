import type { Instant } from './days.ts'

// What files, columns, settings and other processes hold is unknown until it was looked at.

/** The fields of an unknown value, or nothing when it is not a record. */
export function recordOf(value: unknown): Readonly<Record<string, unknown>> | undefined {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
    ? (value as Record<string, unknown>)
    : undefined
}

/** What a text says as JSON, or nothing when there is none that can be read. */
export function parsedJson(text: string | undefined): unknown {
  try {
    return text === undefined ? undefined : JSON.parse(text)
  } catch {
    return undefined
  }
}

export function isNumber(value: unknown): value is number {
  return Number.isFinite(value)
}

export function isWithin(
  value: unknown,
  { min, max }: { readonly min: number; readonly max: number },
): value is number {
  return isNumber(value) && value >= min && value <= max
}

/** An integer of 0 or more. */
export function isCount(value: unknown, max = Number.MAX_SAFE_INTEGER): value is number {
  return Number.isInteger(value) && isWithin(value, { min: 0, max })
}

export function isInstant(value: unknown): value is Instant {
  return typeof value === 'string' && !Number.isNaN(Date.parse(value))
}
