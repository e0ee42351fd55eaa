import { appSettings } from '#core/contract/settings/app-settings.ts'
import { previewCadenceAlert } from '#platform/ride/cues/ride-sounds.ts'
import { Slider } from '../../kit/form/Slider.tsx'
import { SwitchRow } from '../../kit/form/SwitchRow.tsx'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { Reveal } from '../../kit/Reveal.tsx'
import { SaveFailure } from '../settings/SaveFailure.tsx'
import { useSetting } from '../settings/use-setting.ts'
import { CadenceFloorField } from './CadenceFloorField.tsx'

export function CadenceAlertControls() {
  const operations = useOperations()
  const alert = useSetting(appSettings.cadenceAlert, operations)
  const audio = useSetting(appSettings.cadenceAudio, operations)
  const volume = useSetting(appSettings.cadenceAudioVolume, operations)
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
          <div>
            <SwitchRow
              label="Audio alert"
              checked={audio.value}
              pending={audio.pending}
              onChange={(on) => void audio.save(on)}
            />
            <Reveal open={audio.value}>
              <Slider
                label="Alert volume"
                min={0}
                max={100}
                step={5}
                value={volume.value}
                format={(percent) => `${percent}%`}
                disabled={volume.pending}
                onCommit={async (percent) => {
                  if (await volume.save(percent)) previewCadenceAlert(percent / 100)
                }}
              />
            </Reveal>
          </div>
        </Reveal>
      )}
      <SaveFailure error={alert.error} />
    </div>
  )
}
