import { recordOf } from '../../base/unknown-values.ts'
import { rideLimits } from '../records/limits.ts'

export function invalidRide(what: string): never {
  throw new Error(`Invalid ride: ${what}`)
}

export function isId(value: unknown): value is string {
  return typeof value === 'string' && value.length >= 1 && value.length <= rideLimits.idLength
}

export function isText(value: unknown): value is string {
  return typeof value === 'string' && value.length <= rideLimits.textLength
}

export function isDate(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    value.length <= 40 &&
    /^\d{4}-\d{2}-\d{2}T/.test(value) &&
    !Number.isNaN(Date.parse(value))
  )
}

/** The value when it passes; the whole input is refused otherwise. */
export function must<T>(value: unknown, passes: (value: unknown) => value is T, fault: string): T {
  return passes(value) ? value : invalidRide(fault)
}

/** Absent and null both stand for no value. */
export function optional<T>(value: unknown, read: (value: unknown) => T): T | undefined {
  return value === undefined || value === null ? undefined : read(value)
}

export function objectOf(value: unknown, fault: string): Readonly<Record<string, unknown>> {
  return recordOf(value) ?? invalidRide(fault)
}

export function listOf(value: unknown, max: number, what: string): readonly unknown[] {
  if (!Array.isArray(value)) return invalidRide(`${what} is not a list`)
  if (value.length > max) return invalidRide(`${what} has more than ${max.toLocaleString('en-US')} entries`)
  return value
}
