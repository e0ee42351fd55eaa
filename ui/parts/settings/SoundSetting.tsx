import type { Setting } from '#core/contract/settings/setting.ts'
import { Slider } from '../../kit/form/Slider.tsx'
import { SwitchRow } from '../../kit/form/SwitchRow.tsx'
import type { OperationRunner } from '../../kit/operations/use-operations.ts'
import { Reveal } from '../../kit/Reveal.tsx'
import { useSetting } from './use-setting.ts'

interface SoundSettingProps {
  readonly label: string
  readonly setting: Setting<boolean>
  readonly volumeLabel: string
  /** In percent. */
  readonly volume: Setting<number>
  /** Lets the rider hear the volume that was just set, from 0 to 1. */
  readonly preview: (gain: number) => void
  /** Of whoever shows what could not be saved. */
  readonly operations: OperationRunner
}

/** Whether a sound is played, and how loud. */
export function SoundSetting({ label, setting, volumeLabel, operations, ...props }: SoundSettingProps) {
  const sound = useSetting(setting, operations)
  const volume = useSetting(props.volume, operations)
  return (
    <div>
      <SwitchRow
        label={label}
        checked={sound.value}
        pending={sound.pending}
        onChange={(on) => void sound.save(on)}
      />
      <Reveal open={sound.value}>
        <Slider
          label={volumeLabel}
          min={0}
          max={100}
          step={5}
          value={volume.value}
          format={(percent) => `${percent}%`}
          disabled={volume.pending}
          onCommit={async (percent) => {
            if (await volume.save(percent)) props.preview(percent / 100)
          }}
        />
      </Reveal>
    </div>
  )
}
