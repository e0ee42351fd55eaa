import { firstDay, lastDay } from '#core/base/days.ts'
import { type Infer, type Kind, readAs } from '#core/contract/records/fields.ts'
import type { SqlValue } from './sql-access.ts'

export function jsonOrNull(value: unknown): string | null {
  return value === undefined || value === null ? null : JSON.stringify(value)
}

/** A JSON column checked by its record; nothing for one that is empty or damaged. */
export function readJson<K extends Kind>(kind: K, text: SqlValue | undefined): Infer<K> | undefined {
  return readColumn(text, (value) => readAs(kind, value))
}

/** What a reader makes of a JSON column; nothing when the column is empty or the reader fails. */
export function readColumn<T>(text: SqlValue | undefined, read: (value: unknown) => T): T | undefined {
  if (typeof text !== 'string') return undefined
  try {
    return read(JSON.parse(text))
  } catch {
    return undefined
  }
}

export function textOf(value: SqlValue | undefined): string | undefined {
  return typeof value === 'string' && value !== '' ? value : undefined
}

/** False for a damaged date, or one beyond every calendar: nothing that is worked out from it would hold. */
export function isMoment(value: SqlValue | undefined): value is string {
  if (typeof value !== 'string' || value < firstDay || value >= lastDay) return false
  return !Number.isNaN(Date.parse(value))
}

export function numberOf(value: SqlValue | undefined): number | undefined {
  return typeof value === 'number' ? value : undefined
}
