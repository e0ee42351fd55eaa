import type { SettingsStore } from '#account/database/settings-store.ts'
import { isWithin, recordOf } from '#core/base/unknown-values.ts'
import { deviceSettingKeys } from '#core/devices/device-settings.ts'
import type { RoleChoices } from '#core/devices/roles.ts'

export interface DeviceSettings {
  readonly ergRampSeconds: number
  readonly wheelCircumferenceMm: number
  readonly roleChoices: RoleChoices
  /** The rider's answer, once there is one. */
  readonly stallRelease?: boolean
}

export const defaultDeviceSettings: DeviceSettings = {
  ergRampSeconds: 0,
  wheelCircumferenceMm: 2105,
  roleChoices: {},
}

export async function readDeviceSettings(settings: SettingsStore): Promise<DeviceSettings> {
  const { ergRampSeconds, wheelCircumferenceMm, roleChoices, stallRelease } = deviceSettingKeys
  const [ramp, circumference, choices, answer] = await Promise.all(
    [ergRampSeconds, wheelCircumferenceMm, roleChoices, stallRelease].map((key) => settings.getSetting(key)),
  )
  return {
    ergRampSeconds: isWithin(ramp, { min: 0, max: 30 }) ? ramp : defaultDeviceSettings.ergRampSeconds,
    wheelCircumferenceMm: isWithin(circumference, { min: 1000, max: 3000 })
      ? circumference
      : defaultDeviceSettings.wheelCircumferenceMm,
    roleChoices: { ...recordOf(choices) },
    ...(typeof answer === 'boolean' ? { stallRelease: answer } : {}),
  }
}
