import type { SettingsStore } from '#account/database/settings-store.ts'
import { recordOf } from '#core/base/errors.ts'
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
    ergRampSeconds: isWithin(ramp, 0, 30) ? ramp : defaultDeviceSettings.ergRampSeconds,
    wheelCircumferenceMm: isWithin(circumference, 1000, 3000)
      ? circumference
      : defaultDeviceSettings.wheelCircumferenceMm,
    roleChoices: { ...recordOf(choices) },
    ...(typeof answer === 'boolean' ? { stallRelease: answer } : {}),
  }
}

function isWithin(value: unknown, low: number, high: number): value is number {
  return typeof value === 'number' && value >= low && value <= high
}
