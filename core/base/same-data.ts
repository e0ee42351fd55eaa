import type { ObservableValue } from './observable-value.ts'

/** Whether two pieces of plain data say the same. A field that holds nothing is as good as an absent one. */
export function isSameData(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false
  if (Array.isArray(a) !== Array.isArray(b)) return false
  const ofA = a as Readonly<Record<string, unknown>>
  const ofB = b as Readonly<Record<string, unknown>>
  return (
    Object.keys(ofA).every((key) => isSameData(ofA[key], ofB[key])) &&
    Object.keys(ofB).every((key) => key in ofA || ofB[key] === undefined)
  )
}

/** A reading that changed nothing leaves the cell's value as it is, so that nobody works or draws for it. */
export function setChanged<T>(cell: ObservableValue<T>, value: T): void {
  if (!isSameData(cell.get(), value)) cell.set(value)
}
