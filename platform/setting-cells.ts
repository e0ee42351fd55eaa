import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import { orLog } from '#core/base/or-log.ts'
import { setChanged } from '#core/base/same-data.ts'
import { serialQueue } from '#core/base/serial-queue.ts'
import {
  type Setting,
  type SettingsAccess,
  type StoredValues,
  settingsAccess,
} from '#core/contract/settings/setting.ts'

/** The account's settings as the page has them. */
export interface PageSettings extends SettingsAccess {
  /** The same cell for all who ask: what one of them changes, the others see. */
  cell<T>(setting: Setting<T>): SettingCell<T>
}

export interface SettingCell<T> extends ReadableValue<T> {
  /** True once the first reading has ended, well or badly. */
  readonly loaded: ReadableValue<boolean>
  /** Reads what is stored. Fails when that can't be done, and the value stays. */
  refresh(): Promise<void>
  /** The cell has the value at once, and the stored one again when it could not be kept: then this fails. */
  save(value: T): Promise<void>
  /** For what is not worth a word to the rider: the page goes by the value even if it could not be kept. */
  remember(value: T): void
}

export function createPageSettings(stored: StoredValues): PageSettings {
  const access = settingsAccess(stored)
  const cells = new Map<string, SettingCell<unknown>>()
  return {
    ...access,
    cell<T>(setting: Setting<T>) {
      const known = cells.get(setting.key) as SettingCell<T> | undefined
      const cell = known ?? createSettingCell(setting, access)
      cells.set(setting.key, cell)
      return cell
    },
  }
}

function createSettingCell<T>(setting: Setting<T>, access: SettingsAccess): SettingCell<T> {
  const value = observable(setting.initial)
  const loaded = observable(false)
  const inTurn = serialQueue()
  let kept = setting.initial
  let saves = 0
  /** What the rider has chosen since goes before what is stored. */
  const showKept = () => {
    if (saves === 0) setChanged(value, kept)
  }

  return {
    get: value.get,
    subscribe: value.subscribe,
    loaded,
    refresh: () =>
      inTurn(async () => {
        try {
          kept = await access.getSetting(setting)
          showKept()
        } finally {
          loaded.set(true)
        }
      }),
    async save(next) {
      saves += 1
      setChanged(value, next)
      try {
        await inTurn(() => access.setSetting(setting, next))
        kept = next
      } finally {
        saves -= 1
        showKept()
      }
    },
    remember(next) {
      kept = next
      setChanged(value, next)
      void orLog(
        inTurn(() => access.setSetting(setting, next)),
        `[settings] could not keep ${setting.key}`,
      )
    },
  }
}
