import { previewCadenceAlert } from '#platform/ride/cues/ride-sounds.ts'
import { Slider } from '../../kit/form/Slider.tsx'
import { SwitchRow } from '../../kit/form/SwitchRow.tsx'
import { Reveal } from '../../kit/Reveal.tsx'
import type { CadenceAlert } from './use-cadence-alert-setting.ts'

export function AudioAlertRow({ alert }: { readonly alert: CadenceAlert }) {
  const { setting, pending } = alert
  if (!setting) return null
  return (
    <div>
      <SwitchRow
        label="Audio alert"
        checked={setting.audio}
        pending={pending}
        onChange={(on) => void alert.setAudio(on)}
      />
      <Reveal open={setting.audio}>
        <Slider
          label="Alert volume"
          min={0}
          max={100}
          step={5}
          value={setting.volumePercent}
          format={(percent) => `${percent}%`}
          disabled={pending}
          onCommit={async (percent) => {
            if (await alert.setVolume(percent)) previewCadenceAlert(percent / 100)
          }}
        />
      </Reveal>
    </div>
  )
}
