import { appSettings } from '#core/contract/settings/app-settings.ts'
import { previewCadenceAlert } from '#platform/ride/cues/ride-sounds.ts'
import { SwitchRow } from '../../kit/form/SwitchRow.tsx'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { Reveal } from '../../kit/Reveal.tsx'
import { SaveFailure } from '../settings/SaveFailure.tsx'
import { SoundSetting } from '../settings/SoundSetting.tsx'
import { useSetting } from '../settings/use-setting.ts'
import { CadenceFloorField } from './CadenceFloorField.tsx'

export function CadenceAlertControls() {
  const operations = useOperations()
  const alert = useSetting(appSettings.cadenceAlert, operations)
  return (
    <div>
      <SwitchRow
        label="Cadence alert"
        checked={alert.value}
        pending={alert.pending}
        onChange={(on) => void alert.save(on)}
      />
      {alert.loaded && (
        <Reveal open={alert.value}>
          <CadenceFloorField />
          <SoundSetting
            label="Audio alert"
            setting={appSettings.cadenceAudio}
            volumeLabel="Alert volume"
            volume={appSettings.cadenceAudioVolume}
            preview={previewCadenceAlert}
            operations={operations}
          />
        </Reveal>
      )}
      <SaveFailure error={alert.error} />
    </div>
  )
}
