import type { SettingsStore } from '#account/database/settings-store.ts'
import { requireText } from '#account/input-checks.ts'
import type { SettingsCalls } from '#core/contract/account-calls.ts'
import type { Handlers } from './handlers.ts'

/** The account's own secrets, each encrypted by the operating system. */
export interface AccountSecrets {
  get(key: string): Promise<string | undefined>
  set(key: string, value: string): Promise<void>
  delete(key: string): Promise<void>
}

export interface SettingsHandlerOptions {
  readonly settings: SettingsStore
  readonly secrets: AccountSecrets
}

export function settingsHandlers({ settings, secrets }: SettingsHandlerOptions): Handlers<SettingsCalls> {
  return {
    'storage:get': (key) => settings.stored.get(requireText(key, 'setting key')),
    'storage:set': (key, value) => settings.stored.set(requireText(key, 'setting key'), value),
    'secrets:get': (key) => secrets.get(requireText(key, 'secret key')),
    'secrets:set': (key, value) => {
      const name = requireText(key, 'secret key')
      if (typeof value !== 'string') throw new Error('Invalid secret value')
      return secrets.set(name, value)
    },
    'secrets:delete': (key) => secrets.delete(requireText(key, 'secret key')),
  }
}
