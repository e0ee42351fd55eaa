import { type Instant, instantOf } from '#core/base/days.ts'
import type { SqlAccess } from './sql-access.ts'

/** One JSON value for each key. What a key means, its default and its check belong to the part that uses it. */
export interface SettingsStore {
  /** Nothing for an absent or unreadable key; a stored null comes back as null. */
  getSetting(key: string): Promise<unknown>
  setSetting(key: string, value: unknown): Promise<void>
}

export interface SettingsStoreOptions {
  readonly now?: () => Instant
  readonly onUnreadable?: (key: string, error: unknown) => void
}

export function createSettingsStore(
  db: SqlAccess,
  { now = () => instantOf(Date.now()), onUnreadable = warnUnreadable }: SettingsStoreOptions = {},
): SettingsStore {
  return {
    async getSetting(key) {
      const [row] = await db.query('SELECT value FROM settings WHERE key = ?', [key])
      if (!row) return undefined
      try {
        return JSON.parse(String(row.value))
      } catch (error) {
        onUnreadable(key, error)
        return undefined
      }
    },
    async setSetting(key, value) {
      const text: string | undefined = JSON.stringify(value)
      if (text === undefined) throw new Error(`The setting ${key} has no value to store.`)
      await db.execute(
        `INSERT INTO settings (key, value, updated_at) VALUES (?, ?, ?)
         ON CONFLICT (key) DO UPDATE SET value = excluded.value, updated_at = excluded.updated_at`,
        [key, text, now()],
      )
    },
  }
}

function warnUnreadable(key: string, error: unknown): void {
  console.warn('[storage] ignoring an unreadable setting', key, error)
}
