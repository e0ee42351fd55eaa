import { rideLimits } from '../records/limits.ts'
import { id, passing, type Reader, refuse } from './readers.ts'

// Rides and checkpoints are refused whole, with the first fault that is found.

export const invalid = (fault: string) => `Invalid ride: ${fault}`

export const rideId = (fault: string) => id(invalid(fault))
export const rideText = (fault: string) => passing(isText, invalid(fault))
export const date = (fault: string) => passing(isDate, invalid(fault))

/** The entries of a list that is not too long, each to be read by whoever asks. */
export function entries(what: string, max: number): Reader<readonly unknown[]> {
  return (value) => {
    if (!Array.isArray(value)) return refuse(invalid(`${what} is not a list`))
    if (value.length <= max) return value
    return refuse(invalid(`${what} has more than ${max.toLocaleString('en-US')} entries`))
  }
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
