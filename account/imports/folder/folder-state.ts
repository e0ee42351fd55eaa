import { serialQueue } from '#core/base/serial-queue.ts'
import { flag, nullable, optional, record, text } from '#core/contract/records/fields.ts'
import type { FolderArrival } from '#core/contract/records/session-state.ts'
import {
  accepted,
  type Setting,
  type SettingsAccess,
  type SettingValue,
  setting,
} from '#core/contract/settings/setting.ts'

/** What the importer remembers from one start to the next. It wrote all of this itself. */
const memory = {
  path: setting('folder.path', nullable(text()), null),
  watching: setting('folder.watching', flag, false),
  zwift: setting('folder.zwift', flag, false),
  /** The keys of files that were dealt with. */
  seen: setting('folder.seen', accepted(isListOf<string>), []),
  /** The keys of files that nobody watched when they came, and that wait for the rider. */
  backlog: setting('folder.backlog', accepted(isListOf<string>), []),
  /** Newest first. */
  arrivals: setting('folder.arrivals', accepted(isListOf<FolderArrival>), []),
  /** The archive that is being read: one that was cut short goes on, unless the rider took it back. */
  archive: setting(
    'folder.archive',
    nullable(record({ path: text(), key: text(), batchId: text(), isTakenBack: optional(flag) })),
    null,
  ),
} as const
type FolderMemory = { readonly [Name in keyof typeof memory]: SettingValue<(typeof memory)[Name]> }

const keptSeen = 20_000

export interface FolderState {
  get<Name extends keyof FolderMemory>(name: Name): Promise<FolderMemory[Name]>
  set<Name extends keyof FolderMemory>(name: Name, value: FolderMemory[Name]): Promise<void>
  /** One change after the other, so that none drops what another one wrote meanwhile. */
  change<Name extends keyof FolderMemory>(
    name: Name,
    next: (value: FolderMemory[Name]) => FolderMemory[Name],
  ): Promise<void>
  /** Those files need no look any more. */
  markSeen(keys: readonly string[]): Promise<void>
}

export function createFolderState(settings: SettingsAccess): FolderState {
  const inTurn = serialQueue()
  const settingOf = <Name extends keyof FolderMemory>(name: Name) =>
    memory[name] as unknown as Setting<FolderMemory[Name]>
  const get: FolderState['get'] = (name) => settings.getSetting(settingOf(name))
  const state: FolderState = {
    get,
    set: (name, value) => state.change(name, () => value),
    change: (name, next) =>
      inTurn(async () => {
        const value = await get(name)
        const changed = next(value)
        if (changed !== value) await settings.setSetting(settingOf(name), changed)
      }),
    async markSeen(keys) {
      if (keys.length === 0) return
      const dealtWith = new Set(keys)
      await state.change('seen', (seen) => [...seen, ...keys].slice(-keptSeen))
      await state.change('backlog', (backlog) => {
        const rest = backlog.filter((key) => !dealtWith.has(key))
        return rest.length === backlog.length ? backlog : rest
      })
    },
  }
  return state
}

function isListOf<Item>(value: unknown): value is readonly Item[] {
  return Array.isArray(value)
}
