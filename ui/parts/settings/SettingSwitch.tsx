import type { Setting } from '#core/contract/settings/setting.ts'
import { SwitchRow, type SwitchRowProps } from '../../kit/form/SwitchRow.tsx'
import { SaveFailure } from './SaveFailure.tsx'
import { useSetting } from './use-setting.ts'

interface SettingSwitchProps extends Pick<SwitchRowProps, 'label' | 'description'> {
  readonly setting: Setting<boolean>
}

export function SettingSwitch({ setting, ...words }: SettingSwitchProps) {
  const { value, pending, error, save } = useSetting(setting)
  return (
    <div>
      <SwitchRow {...words} checked={value} pending={pending} onChange={(on) => void save(on)} />
      <SaveFailure error={error} />
    </div>
  )
}
