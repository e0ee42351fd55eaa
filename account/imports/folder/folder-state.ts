import { serialQueue } from '#core/base/serial-queue.ts'
import type { FolderArrival } from '#core/contract/records/session-state.ts'
import type { SettingsStore } from '../../database/settings-store.ts'

/** What the importer remembers from one start to the next, each under a key of its own. */
export interface FolderMemory {
  readonly path: string | null
  readonly watching: boolean
  readonly zwift: boolean
  /** The keys of files that were dealt with. */
  readonly seen: readonly string[]
  /** The keys of files that nobody watched when they came, and that wait for the rider. */
  readonly backlog: readonly string[]
  /** Newest first. */
  readonly arrivals: readonly FolderArrival[]
  /** The archive that is being read: one that was cut short goes on. */
  readonly archive: ArchiveUnderWay | null
}

export interface ArchiveUnderWay {
  readonly path: string
  readonly key: string
  readonly batchId: string
}

const nothingYet: FolderMemory = {
  path: null,
  watching: false,
  zwift: false,
  seen: [],
  backlog: [],
  arrivals: [],
  archive: null,
}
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

export function createFolderState(settings: SettingsStore): FolderState {
  const inTurn = serialQueue()
  const get: FolderState['get'] = async (name) =>
    ((await settings.getSetting(`folder.${name}`)) ?? nothingYet[name]) as FolderMemory[typeof name]
  const state: FolderState = {
    get,
    set: (name, value) => state.change(name, () => value),
    change: (name, next) =>
      inTurn(async () => {
        const value = await get(name)
        const changed = next(value)
        if (changed !== value) await settings.setSetting(`folder.${name}`, changed)
      }),
    async markSeen(keys) {
      if (keys.length === 0) return
      await state.change('seen', (seen) => [...seen, ...keys].slice(-keptSeen))
      await state.change('backlog', (backlog) => {
        const rest = backlog.filter((key) => !keys.includes(key))
        return rest.length === backlog.length ? backlog : rest
      })
    },
  }
  return state
}
