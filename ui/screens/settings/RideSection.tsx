import { previewStepTones } from '#platform/ride/cues/ride-sounds.ts'
import { ergLeadLimits, type StepTonesSetting } from '#platform/ride/ride-settings.ts'
import { Slider } from '../../kit/form/Slider.tsx'
import { SwitchRow } from '../../kit/form/SwitchRow.tsx'
import { Reveal } from '../../kit/Reveal.tsx'
import { SectionCard } from '../../kit/SectionCard.tsx'
import { AudioAlertRow } from '../../parts/cadence-alert/AudioAlertRow.tsx'
import { CadenceFloorField } from '../../parts/cadence-alert/CadenceFloorField.tsx'
import {
  type CadenceAlert,
  useCadenceAlertSetting,
} from '../../parts/cadence-alert/use-cadence-alert-setting.ts'
import { useRidingPlatform } from '../../parts/services/use-platform.tsx'
import { SaveFailure } from './SaveFailure.tsx'
import styles from './sections.module.css'
import { type RideChoices, useRideChoices } from './use-ride-choices.ts'
import { useStepTonesSetting } from './use-step-tones-setting.ts'

export interface RideSectionProps {
  /** Hear of what was saved. */
  readonly onAutoPauseChange?: ((on: boolean) => void) | undefined
  readonly onErgLeadChange?: ((seconds: number | null) => void) | undefined
  readonly onStepTonesChange?: ((setting: StepTonesSetting) => void) | undefined
  /** The caller's own, which then shows the same state; read here unless given. */
  readonly cadenceAlert?: CadenceAlert | undefined
}

export function RideSection(props: RideSectionProps) {
  const { onAutoPauseChange, cadenceAlert } = props
  const ride = useRideChoices()
  const { autoPause = true, ergMinutes = false } = ride.choices ?? {}
  return (
    <SectionCard title="Ride">
      <div className={styles.rows}>
        <div>
          <SwitchRow
            label="Auto-pause when you stop pedalling"
            checked={autoPause}
            pending={ride.isPending('autoPause')}
            onChange={async (on) => {
              if (await ride.save('autoPause', on)) onAutoPauseChange?.(on)
            }}
          />
          <SaveFailure error={ride.errorOf('autoPause')} />
        </div>
        <div>
          <SwitchRow
            label="Start rides with two minutes to get to know ERG"
            checked={ergMinutes}
            pending={ride.isPending('ergMinutes')}
            onChange={(on) => void ride.save('ergMinutes', on)}
          />
          <SaveFailure error={ride.errorOf('ergMinutes')} />
        </div>
        {cadenceAlert ? <CadenceAlertGroup alert={cadenceAlert} /> : <OwnCadenceAlert />}
        <StepTonesGroup onChange={props.onStepTonesChange} />
        <ErgLeadGroup ride={ride} onChange={props.onErgLeadChange} />
      </div>
    </SectionCard>
  )
}

function OwnCadenceAlert() {
  return <CadenceAlertGroup alert={useCadenceAlertSetting(useRidingPlatform().storage)} />
}

function CadenceAlertGroup({ alert }: { readonly alert: CadenceAlert }) {
  const isOn = alert.setting?.enabled ?? false
  return (
    <div>
      <SwitchRow
        label="Cadence alert"
        checked={isOn}
        pending={alert.pending}
        onChange={(on) => void alert.setEnabled(on)}
      />
      {alert.setting && (
        <Reveal open={isOn} className={styles.details}>
          <CadenceFloorField alert={alert} />
          <AudioAlertRow alert={alert} />
        </Reveal>
      )}
      <SaveFailure error={alert.error} />
    </div>
  )
}

function StepTonesGroup({ onChange }: { readonly onChange: RideSectionProps['onStepTonesChange'] }) {
  const tones = useStepTonesSetting(useRidingPlatform().storage, onChange)
  const { enabled = true, volumePercent = 0 } = tones.setting ?? {}
  return (
    <div>
      <SwitchRow
        label="Step change tones"
        checked={enabled}
        pending={tones.pending}
        onChange={(on) => void tones.setEnabled(on)}
      />
      {tones.setting && (
        <Reveal open={enabled} className={styles.details}>
          <Slider
            label="Tone volume"
            min={0}
            max={100}
            step={5}
            value={volumePercent}
            format={(percent) => `${percent}%`}
            disabled={tones.pending}
            onCommit={async (percent) => {
              if (await tones.setVolume(percent)) previewStepTones(percent / 100)
            }}
          />
        </Reveal>
      )}
      <SaveFailure error={tones.error} />
    </div>
  )
}

interface ErgLeadGroupProps {
  readonly ride: RideChoices
  readonly onChange: RideSectionProps['onErgLeadChange']
}

function ErgLeadGroup({ ride, onChange }: ErgLeadGroupProps) {
  const lead = ride.choices?.ergLead ?? null
  const isPending = ride.isPending('ergLead')
  const save = async (seconds: number | null) => {
    if (await ride.save('ergLead', seconds)) onChange?.(seconds)
  }
  return (
    <div>
      <SwitchRow
        label="Trainer auto-adjust timing"
        checked={lead === null}
        pending={isPending}
        onChange={(on) => void save(on ? null : ride.suggestedLead())}
      />
      {ride.choices && (
        <Reveal open={lead !== null} className={styles.details}>
          <Slider
            label="Trainer changes power ahead of each step"
            {...ergLeadLimits}
            value={lead ?? ride.suggestedLead()}
            format={(seconds) => (seconds === 0 ? 'Off' : `${seconds} s`)}
            disabled={isPending}
            onCommit={save}
          />
        </Reveal>
      )}
      <SaveFailure error={ride.errorOf('ergLead')} />
    </div>
  )
}
