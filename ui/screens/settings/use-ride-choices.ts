import { useState } from 'react'
import { capitalize } from '#core/words/phrases.ts'
import { type RideSettings, readRideSettings, rideSettingKeys } from '#platform/ride/ride-settings.ts'
import { readErgLags, suggestErgLead } from '#platform/ride/trainer/erg-lag.ts'
import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { useRidingPlatform } from '../../parts/services/use-platform.tsx'
import { saveFailure } from './SaveFailure.tsx'

type Choices = Pick<RideSettings, 'autoPause' | 'ergMinutes' | 'ergLead' | 'ergLags'>
type ChoiceName = Exclude<keyof Choices, 'ergLags'>

export interface RideChoices {
  /** Nothing until they are read. */
  readonly choices: Choices | undefined
  isPending(name: ChoiceName): boolean
  errorOf(name: ChoiceName): string | undefined
  save<Name extends ChoiceName>(name: Name, value: Choices[Name]): Promise<boolean>
  /** The seconds that the present trainer has shown to need. */
  suggestedLead(): number
}

const unread: Choices = { autoPause: true, ergMinutes: false, ergLead: null, ergLags: undefined }

/** How rides behave on the trainer: read once, then each choice saved as it changes. */
export function useRideChoices(): RideChoices {
  const { storage, devices } = useRidingPlatform()
  const operations = useOperations()
  const [choices, setChoices] = useState<Choices>()
  useMountEffect(() => {
    const spec = { key: 'readAutoPause', operation: 'readAutoPause', failure: "Couldn't load the setting" }
    void operations
      .run(spec, () => readRideSettings(storage))
      .then((result) => {
        setChoices(result.ok ? result.value : unread)
      })
  })
  return {
    choices,
    isPending: (name) => !choices || operations.isPending(name),
    errorOf: operations.errorOf,
    async save(name, value) {
      const spec = { key: name, operation: `save${capitalize(name)}`, failure: saveFailure }
      const { ok } = await operations.run(spec, () => storage.setSetting(rideSettingKeys[name], value))
      if (ok) setChoices((before = unread) => ({ ...before, [name]: value }))
      return ok
    },
    suggestedLead() {
      const { deviceId } = devices.trainer.get()
      return suggestErgLead(readErgLags(choices?.ergLags, deviceId)).up
    },
  }
}
