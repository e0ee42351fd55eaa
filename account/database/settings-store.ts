import { type Instant, instantOf } from '#core/base/days.ts'
import { type SettingsAccess, type StoredValues, settingsAccess } from '#core/contract/settings/setting.ts'
import type { SqlAccess } from './sql-access.ts'

export interface SettingsStore extends SettingsAccess {
  /**
   * The values by their keys, for the page, which reads them by the same table. Nothing for an absent or
   * unreadable one; a stored null comes back as null.
   */
  readonly stored: StoredValues
}

interface SettingsStoreOptions {
  readonly now?: () => Instant
  readonly onUnreadable?: (key: string, error: unknown) => void
}

export function createSettingsStore(
  db: SqlAccess,
  { now = () => instantOf(Date.now()), onUnreadable = warnUnreadable }: SettingsStoreOptions = {},
): SettingsStore {
  const stored: StoredValues = {
    async get(key) {
      const [row] = await db.query('SELECT value FROM settings WHERE key = ?', [key])
      if (!row) return undefined
      try {
        return JSON.parse(String(row.value))
      } catch (error) {
        onUnreadable(key, error)
        return undefined
      }
    },
    async set(key, value) {
      const text: string | undefined = JSON.stringify(value)
      if (text === undefined) throw new Error(`The setting ${key} has no value to store.`)
      await db.execute(
        `INSERT INTO settings (key, value, updated_at) VALUES (?, ?, ?)
         ON CONFLICT (key) DO UPDATE SET value = excluded.value, updated_at = excluded.updated_at`,
        [key, text, now()],
      )
    },
  }
  return { ...settingsAccess(stored), stored }
}

function warnUnreadable(key: string, error: unknown): void {
  console.warn('[storage] ignoring an unreadable setting', key, error)
}
