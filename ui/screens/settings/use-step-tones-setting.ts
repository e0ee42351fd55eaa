import { useState } from 'react'
import { readStepTones, rideSettingKeys, type StepTonesSetting } from '#platform/ride/ride-settings.ts'
import type { SettingsAccess } from '#platform/services-record.ts'
import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { saveFailure } from './SaveFailure.tsx'

export interface StepTones {
  /** Nothing until it is read. */
  readonly setting: StepTonesSetting | undefined
  readonly pending: boolean
  readonly error: string | undefined
  setEnabled(on: boolean): Promise<boolean>
  setVolume(percent: number): Promise<boolean>
}

const key = 'stepTones'

export function useStepTonesSetting(
  storage: SettingsAccess,
  onSaved?: (setting: StepTonesSetting) => void,
): StepTones {
  const operations = useOperations()
  const [setting, setSetting] = useState<StepTonesSetting>()
  useMountEffect(() => {
    const spec = { key: 'readStepTones', operation: 'readStepTones', failure: "Couldn't load the setting" }
    void operations
      .run(spec, () => readStepTones(storage))
      .then((result) => {
        if (result.ok) setSetting(result.value)
      })
  })

  async function save(
    operation: string,
    name: string,
    value: unknown,
    change: Partial<StepTonesSetting>,
  ): Promise<boolean> {
    const { ok } = await operations.run({ key, operation, failure: saveFailure }, () =>
      storage.setSetting(name, value),
    )
    if (ok && setting) {
      // nothing else can be saved meanwhile
      const next = { ...setting, ...change }
      setSetting(next)
      onSaved?.(next)
    }
    return ok
  }

  return {
    setting,
    pending: !setting || operations.isPending(key),
    error: operations.errorOf(key),
    setEnabled: (enabled) => save('saveStepTones', rideSettingKeys.stepTones, enabled, { enabled }),
    setVolume: (volumePercent) =>
      save('saveStepTonesVolume', rideSettingKeys.stepTonesVolume, volumePercent, { volumePercent }),
  }
}
