import * as z from 'zod/mini'
import { recordOf } from '../../base/unknown-values.ts'
import { checkRecord, formatIssues } from '../records/check-record.ts'
import type { Infer, Kind } from '../records/fields.ts'

/** One thing that the account remembers: where it is kept, what it may be, and what holds until it is set. */
export interface Setting<T> {
  readonly key: string
  readonly initial: T
  /** What is stored wrongly counts as not set. */
  read(stored: unknown): T
  /** What to store for a value. Fails when it is not a sound one. */
  write(value: T): unknown
}

export type SettingValue<S> = S extends Setting<infer T> ? T : never

export function setting<K extends Kind>(key: string, kind: K): Setting<Infer<K> | undefined>
export function setting<K extends Kind>(key: string, kind: K, initial: Infer<K>): Setting<Infer<K>>
export function setting<K extends Kind>(
  key: string,
  kind: K,
  initial?: Infer<K>,
): Setting<Infer<K> | undefined> {
  return {
    key,
    initial,
    read(stored) {
      // a map reads nothing as an empty one, which must not hide the default
      const result = stored === undefined ? undefined : z.safeParse(kind, stored)
      return result?.success ? (result.data as Infer<K>) : initial
    },
    write(value) {
      // a deleted setting would not be sent to the server
      if (value === undefined) return null
      const checked = checkRecord(kind, value)
      if (!checked.ok) throw new Error(`${key} cannot be stored: ${formatIssues(checked.issues)}`)
      return checked.value
    },
  }
}

/** Reads and writes the account's settings, each by its entry in the table. */
export interface SettingsAccess {
  getSetting<T>(setting: Setting<T>): Promise<T>
  setSetting<T>(setting: Setting<T>, value: T): Promise<void>
}

/** What keeps one JSON value for each key. */
export interface StoredValues {
  get(key: string): Promise<unknown>
  set(key: string, value: unknown): Promise<void>
}

export function settingsAccess({ get, set }: StoredValues): SettingsAccess {
  return {
    getSetting: async ({ key, read }) => read(await get(key)),
    setSetting: async ({ key, write }, value) => set(key, write(value)),
  }
}

/** Whatever the guard lets through. */
export function accepted<T>(guard: (value: unknown) => value is T) {
  return z.custom<T>(guard)
}

/** A map whose entries are read one by one: one that can't be read costs no other. */
export function entriesOf<K extends Kind>(kind: K) {
  return z.pipe(
    z.custom<Readonly<Record<string, unknown>>>((stored) => recordOf(stored) !== undefined),
    z.transform((stored) => soundEntries(kind, stored)),
  )
}

/** A value for each of the names, the default's for those that are not stored or can't be read. */
export function completedBy<Name extends string, K extends Kind>(
  kind: K,
  defaults: Readonly<Record<Name, Infer<K>>>,
) {
  const names = Object.keys(defaults) as Name[]
  return z.transform((stored: unknown): Readonly<Record<Name, Infer<K>>> => {
    const sound = soundEntries(kind, recordOf(stored) ?? {})
    const entries = names.map((name) => [name, sound[name] ?? defaults[name]])
    return Object.fromEntries(entries) as Record<Name, Infer<K>>
  })
}

function soundEntries<K extends Kind>(
  kind: K,
  stored: Readonly<Record<string, unknown>>,
): Readonly<Record<string, Infer<K>>> {
  const sound: Record<string, Infer<K>> = {}
  for (const [name, value] of Object.entries(stored)) {
    const result = z.safeParse(kind, value)
    if (result.success) sound[name] = result.data as Infer<K>
  }
  return sound
}
