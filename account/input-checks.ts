import { addDays, type Day } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { IntegrationProvider } from '#core/contract/records/integration-records.ts'

// Everything that the page sends is checked before it is used. `what` names the value in the refusal.

export function requireText(value: unknown, what: string): string {
  if (typeof value !== 'string' || value === '') throw new Error(`Invalid ${what}`)
  return value
}

export function parseIdText(value: unknown, what: string): EntityId {
  const id = requireText(value, what)
  if (id.length > 100) throw new Error(`Invalid ${what}`)
  return id
}

export function parseFlag(value: unknown, what: string): boolean {
  if (typeof value !== 'boolean') throw new Error(`Invalid ${what}`)
  return value
}

/** A day that the calendar has: not the 30 February. */
export function parseDayInput(value: unknown, what: string): Day {
  if (typeof value !== 'string' || !/^\d{4}-\d{2}-\d{2}$/.test(value) || addDays(value, 0) !== value) {
    throw new Error(`Invalid ${what}`)
  }
  return value
}

/** Weekdays in rising order, each once. */
export function parseWeekdays(value: unknown): number[] {
  const isRising =
    Array.isArray(value) &&
    value.length >= 1 &&
    value.every(
      (day: unknown, index) =>
        Number.isInteger(day) &&
        (day as number) <= 6 &&
        (day as number) > (index === 0 ? -1 : value[index - 1]),
    )
  if (!isRising) throw new Error('Invalid weekdays')
  return [...value]
}

export function parseProvider(value: unknown): IntegrationProvider {
  const provider = IntegrationProvider.safeParse(value)
  if (!provider.success) throw new Error('Invalid provider')
  return provider.data
}
