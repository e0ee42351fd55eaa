import { serialQueue } from '#core/base/serial-queue.ts'
import { appSettings } from '#core/contract/settings/app-settings.ts'
import type { SettingsAccess } from '#core/contract/settings/setting.ts'
import type { DeviceRole, PeripheralId } from '#core/devices/records.ts'
import {
  assignRoles,
  canHoldRole,
  type RoleChoices,
  type RoleHolders,
  rolesHeldBy,
  roleWords,
} from '#core/devices/roles.ts'
import type { DeviceNews } from './device-news.ts'
import type { DeviceRoster } from './device-roster.ts'
import type { DeviceRuntime } from './device-runtime.ts'

interface RoleKeeperOptions {
  readonly roster: DeviceRoster
  readonly settings: SettingsAccess
  readonly news: DeviceNews
}

/** Which device has which role: the rider's choices where there are any, else the fittest device. */
export interface RoleKeeper {
  holder(role: DeviceRole): DeviceRuntime | undefined
  holderId(role: DeviceRole): PeripheralId | undefined
  setChoices(choices: RoleChoices): void
  choose(runtime: DeviceRuntime, role: DeviceRole, enabled: boolean): Promise<void>
  /** Drops the choices that name a device. */
  forget(id: PeripheralId): Promise<void>
  assign(options: { readonly save: boolean }): void
}

export function createRoleKeeper({ roster, settings, news }: RoleKeeperOptions): RoleKeeper {
  const inTurn = serialQueue()
  let choices: RoleChoices = {}
  let holders: RoleHolders = {}

  const changeChoices = (change: (before: RoleChoices) => RoleChoices) =>
    inTurn(async () => {
      const next = change(choices)
      await settings.setSetting(appSettings.roleChoices, next)
      choices = next
    })
  const assign: RoleKeeper['assign'] = ({ save }) => {
    const before = holders
    holders = assignRoles(
      roster.all().map(({ id, record }) => ({ id, name: record.name, capabilities: record.capabilities })),
      choices,
    )
    for (const runtime of roster.all()) {
      const roles = rolesHeldBy(runtime.id, holders)
      if (roles.join() === runtime.record.roles.join()) continue
      roster.change(runtime, { roles })
      if (save) void roster.save(runtime)
    }
    news.rolesAssigned(holders, before)
  }

  return {
    holder: (role) => roster.find(holders[role]),
    holderId: (role) => holders[role],
    setChoices(next) {
      choices = next
    },
    async choose(runtime, role, enabled) {
      const { id, record } = runtime
      if (enabled && !canHoldRole(record, role)) {
        throw new Error(`"${record.name}" cannot provide ${roleWords[role]}.`)
      }
      if (!enabled && holders[role] !== id) return
      await changeChoices((before) => ({ ...before, [role]: enabled ? id : null }))
      assign({ save: true })
      roster.publish()
    },
    async forget(id) {
      if (!Object.values(choices).includes(id)) return
      await changeChoices((before) =>
        Object.fromEntries(Object.entries(before).filter(([, choice]) => choice !== id)),
      )
    },
    assign,
  }
}
