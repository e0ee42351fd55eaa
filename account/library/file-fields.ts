import { type EntityId, type EntityKind, isEntityId } from '#core/base/ids.ts'
import { isNumber, recordOf } from '#core/base/unknown-values.ts'
import { type Infer, type Kind, readAs } from '#core/contract/records/fields.ts'

// Plan files are checked field by field. A fault names the place, like `weeks[2].days[4].items[0].workout.name`.

export function failAt(path: string, problem: string): never {
  throw new Error(`${path}: ${problem}`)
}

export function expectObject(value: unknown, path: string): Readonly<Record<string, unknown>> {
  return recordOf(value) ?? failAt(path, 'expected an object')
}

export function expectString(value: unknown, path: string): string {
  return typeof value === 'string' ? value : failAt(path, 'expected a string')
}

export function expectNumber(value: unknown, path: string): number {
  return isNumber(value) ? value : failAt(path, 'expected a finite number')
}

export function expectBoolean(value: unknown, path: string): boolean {
  return typeof value === 'boolean' ? value : failAt(path, 'expected true or false')
}

export function expectList<T>(
  value: unknown,
  path: string,
  read: (entry: unknown, path: string, index: number) => T,
): T[] {
  if (!Array.isArray(value)) return failAt(path, 'expected a list')
  return value.map((entry, index) => read(entry, `${path}[${index}]`, index))
}

export function expectId(kind: EntityKind) {
  return (value: unknown, path: string): EntityId =>
    isEntityId(kind, value) ? value : failAt(path, `expected a ${kind} id`)
}

/** One of the words that a record may have there; `what` names them, as in `unknown phase "x"`. */
export function expectOneOf<K extends Kind>(words: K, what = '') {
  return (value: unknown, path: string): Infer<K> => {
    const text = expectString(value, path)
    return readAs(words, text) ?? failAt(path, `unknown ${what === '' ? '' : `${what} `}"${text}"`)
  }
}

export function expectSchemaVersion(value: unknown): void {
  if (value !== 3) failAt('schemaVersion', `expected 3, got ${value}`)
}

/** Absent and null both stand for no value. */
export function orNothing<T>(
  value: unknown,
  path: string,
  read: (value: unknown, path: string) => T,
): T | undefined {
  return value === undefined || value === null ? undefined : read(value, path)
}
