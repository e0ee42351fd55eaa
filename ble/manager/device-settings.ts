import { appSettings } from '#core/contract/settings/app-settings.ts'
import type { SettingsAccess } from '#core/contract/settings/setting.ts'
import type { RoleChoices } from '#core/devices/roles.ts'

export interface DeviceSettings {
  readonly ergRampSeconds: number
  readonly wheelCircumferenceMm: number
  readonly roleChoices: RoleChoices
  /** The rider's answer, once there is one. */
  readonly stallRelease: boolean | undefined
}

export const defaultDeviceSettings: DeviceSettings = {
  ergRampSeconds: appSettings.ergRampSeconds.initial,
  wheelCircumferenceMm: appSettings.wheelCircumferenceMm.initial,
  roleChoices: appSettings.roleChoices.initial,
  stallRelease: appSettings.stallRelease.initial,
}

export async function readDeviceSettings({ getSetting }: SettingsAccess): Promise<DeviceSettings> {
  const [ergRampSeconds, wheelCircumferenceMm, roleChoices, stallRelease] = await Promise.all([
    getSetting(appSettings.ergRampSeconds),
    getSetting(appSettings.wheelCircumferenceMm),
    getSetting(appSettings.roleChoices),
    getSetting(appSettings.stallRelease),
  ])
  return { ergRampSeconds, wheelCircumferenceMm, roleChoices, stallRelease }
}
