/** Messages by their kind, such as `recordMesgs`, as plain data. */
export type FitMessages = Readonly<Record<string, readonly FitMessage[]>>
export type FitMessage = Readonly<Record<string, unknown>>

export function numberOf(value: unknown): number | undefined {
  return typeof value === 'number' && Number.isFinite(value) ? value : undefined
}

export function textOf(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined
}

export function filledTextOf(value: unknown): string | undefined {
  return textOf(value)?.trim() || undefined
}

/** Milliseconds since 1970, from a date, a number of them or an ISO text. */
export function timeOf(value: unknown): number | undefined {
  if (value instanceof Date) return numberOf(value.getTime())
  return numberOf(typeof value === 'string' ? Date.parse(value) : value)
}
