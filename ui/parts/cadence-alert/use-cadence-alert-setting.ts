import { useState } from 'react'
import { isWithin } from '#core/base/unknown-values.ts'
import {
  type CadenceAlertSetting,
  cadenceFloorLimits,
  readCadenceAlert,
  rideSettingKeys,
} from '#platform/ride/ride-settings.ts'
import type { SettingsAccess } from '#platform/services-record.ts'
import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import { stripFailurePrefix } from '../../kit/operations/strip-failure-prefix.ts'
import { useOperations } from '../../kit/operations/use-operations.ts'

export interface CadenceAlert {
  /** Nothing until it is read. */
  readonly setting?: CadenceAlertSetting
  readonly pending: boolean
  readonly error?: string
  setEnabled(on: boolean): Promise<boolean>
  /** Fails with a sentence for the rider. */
  commitFloor(rpm: number): Promise<void>
  setAudio(on: boolean): Promise<boolean>
  setVolume(percent: number): Promise<boolean>
}

export const floorRangeWords = `Enter a whole number from ${cadenceFloorLimits.min} to ${cadenceFloorLimits.max}.`

const saveFailure = "Couldn't save the setting"
const key = 'cadenceAlert'

/** The rider's cadence alert. One owner reads it, and hands it to whatever else shows it. */
export function useCadenceAlertSetting(storage: SettingsAccess, read = true): CadenceAlert {
  const operations = useOperations()
  const [setting, setSetting] = useState<CadenceAlertSetting>()
  useMountEffect(() => {
    if (!read) return
    const spec = { key: 'readCadence', operation: 'readCadenceAlert', failure: "Couldn't load the setting" }
    void operations
      .run(spec, () => readCadenceAlert(storage))
      .then((result) => {
        if (result.ok) setSetting(result.value)
      })
  })
  const keep = (change: Partial<CadenceAlertSetting>) =>
    setSetting((before) => (before ? { ...before, ...change } : before))

  async function save(
    operation: string,
    setting: string,
    value: unknown,
    change: Partial<CadenceAlertSetting>,
  ): Promise<boolean> {
    const { ok } = await operations.run({ key, operation, failure: saveFailure }, () =>
      storage.setSetting(setting, value),
    )
    if (ok) keep(change)
    return ok
  }

  const error = operations.errorOf(key)
  return {
    ...(setting ? { setting } : {}),
    ...(error === undefined ? {} : { error: stripFailurePrefix(error, saveFailure) }),
    pending: !setting || operations.isPending(key),
    setEnabled: (enabled) => save('saveCadenceAlert', rideSettingKeys.cadenceAlert, enabled, { enabled }),
    async commitFloor(floorRpm) {
      if (!isFloor(floorRpm)) throw new Error(floorRangeWords)
      await storage.setSetting(rideSettingKeys.cadenceFloor, floorRpm)
      keep({ floorRpm })
    },
    setAudio: (audio) => save('saveCadenceAudio', rideSettingKeys.cadenceAudio, audio, { audio }),
    setVolume: (volumePercent) =>
      save('saveCadenceAudioVolume', rideSettingKeys.cadenceAudioVolume, volumePercent, { volumePercent }),
  }
}

export function isFloor(rpm: number): boolean {
  return Number.isInteger(rpm) && isWithin(rpm, cadenceFloorLimits)
}
