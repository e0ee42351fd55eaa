import { appSettings } from '#core/contract/settings/app-settings.ts'
import type { SettingsAccess } from '#core/contract/settings/setting.ts'
import type { RoleChoices } from '#core/devices/roles.ts'
import { errorMessage } from '../error-message.ts'
import type { DeviceLog } from './device-log.ts'

interface DeviceSettings {
  readonly ergRampSeconds: number
  readonly wheelCircumferenceMm: number
  readonly roleChoices: RoleChoices
  /** The rider's answer, once there is one. */
  readonly stallRelease: boolean | undefined
}

const defaults: DeviceSettings = {
  ergRampSeconds: appSettings.ergRampSeconds.initial,
  wheelCircumferenceMm: appSettings.wheelCircumferenceMm.initial,
  roleChoices: appSettings.roleChoices.initial,
  stallRelease: appSettings.stallRelease.initial,
}

/** The defaults when they can't be read: devices work without them. */
export async function readDeviceSettings(settings: SettingsAccess, log: DeviceLog): Promise<DeviceSettings> {
  try {
    return await readStored(settings)
  } catch (error) {
    log('could not read settings; using defaults', { error: errorMessage(error) })
    return defaults
  }
}

async function readStored({ getSetting }: SettingsAccess): Promise<DeviceSettings> {
  const [ergRampSeconds, wheelCircumferenceMm, roleChoices, stallRelease] = await Promise.all([
    getSetting(appSettings.ergRampSeconds),
    getSetting(appSettings.wheelCircumferenceMm),
    getSetting(appSettings.roleChoices),
    getSetting(appSettings.stallRelease),
  ])
  return { ergRampSeconds, wheelCircumferenceMm, roleChoices, stallRelease }
}
