import { appSettings, ergLeadLimits } from '#core/contract/settings/app-settings.ts'
import { previewStepTones } from '#platform/ride/cues/ride-sounds.ts'
import { noLags, suggestErgLead } from '#platform/ride/trainer/erg-lag.ts'
import { Slider } from '../../kit/form/Slider.tsx'
import { SwitchRow } from '../../kit/form/SwitchRow.tsx'
import { Stack } from '../../kit/Layout.tsx'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { Reveal } from '../../kit/Reveal.tsx'
import { Surface } from '../../kit/Surface.tsx'
import { CadenceAlertControls } from '../../parts/cadence-alert/CadenceAlertControls.tsx'
import { useRidingPlatform } from '../../parts/services/use-platform.tsx'
import { SaveFailure } from '../../parts/settings/SaveFailure.tsx'
import { SettingSwitch } from '../../parts/settings/SettingSwitch.tsx'
import { SoundSetting } from '../../parts/settings/SoundSetting.tsx'
import { useSetting } from '../../parts/settings/use-setting.ts'

export function RideSection() {
  return (
    <Surface as="section" title="Ride">
      <Stack>
        <SettingSwitch label="Auto-pause when you stop pedalling" setting={appSettings.autoPause} />
        <SettingSwitch
          label="Start rides with two minutes to get to know ERG"
          setting={appSettings.ergMinutes}
        />
        <CadenceAlertControls />
        <StepTonesGroup />
        <ErgLeadGroup />
      </Stack>
    </Surface>
  )
}

function StepTonesGroup() {
  const operations = useOperations()
  return (
    <div>
      <SoundSetting
        label="Step change tones"
        setting={appSettings.stepTones}
        volumeLabel="Tone volume"
        volume={appSettings.stepTonesVolume}
        preview={previewStepTones}
        operations={operations}
      />
      <SaveFailure error={operations.errorOf('save')} />
    </div>
  )
}

function ErgLeadGroup() {
  const { devices } = useRidingPlatform()
  const { value: lead, loaded, pending, error, save } = useSetting(appSettings.ergLead)
  const { value: lags } = useSetting(appSettings.ergLags)
  /** The seconds that the present trainer has shown to need. */
  const suggestedLead = () => {
    const { deviceId } = devices.trainer.get()
    return suggestErgLead((deviceId && lags[deviceId]) || noLags).up
  }
  return (
    <div>
      <SwitchRow
        label="Trainer auto-adjust timing"
        checked={lead === null}
        pending={pending}
        onChange={(on) => void save(on ? null : suggestedLead())}
      />
      {loaded && (
        <Reveal open={lead !== null}>
          <Slider
            label="Trainer changes power ahead of each step"
            {...ergLeadLimits}
            value={lead ?? suggestedLead()}
            format={(seconds) => (seconds === 0 ? 'Off' : `${seconds} s`)}
            disabled={pending}
            onCommit={(seconds) => void save(seconds)}
          />
        </Reveal>
      )}
      <SaveFailure error={error} />
    </div>
  )
}
