import { type GearingMode, gearPresets, type ShiftStyle } from '#core/training/gears.ts'
import type { ControllerChange } from '#platform/rider/controls-store.ts'
import type { ChoiceOption } from '../../kit/form/ChoiceFrame.tsx'
import { RadioChoice } from '../../kit/form/RadioChoice.tsx'
import { Select } from '../../kit/form/Select.tsx'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { Stack } from '../../kit/Layout.tsx'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { Surface } from '../../kit/Surface.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { SaveFailure, saveFailure } from '../../parts/settings/SaveFailure.tsx'

const presets = gearPresets.map(({ id, name }) => ({ value: id, label: name }))
const shiftStyles: readonly ChoiceOption<ShiftStyle>[] = [
  { value: 'sequential', label: 'Sequential', hint: 'Up and down walk every gear in order.' },
  { value: 'sram', label: 'SRAM style', hint: '+ and B together switch chainring.' },
]
const gearingModes: readonly ChoiceOption<GearingMode>[] = [
  { value: 'resistance', label: 'Resistance level' },
  {
    value: 'ergEmulated',
    label: 'Emulated through ERG',
    hint: 'Use this if your trainer has no resistance mode or shifting feels wrong.',
  },
]

export function GearingSection() {
  const { controls } = usePlatform()
  const { gearPreset, shiftStyle, gearingMode } = useObservableValue(controls.settings)
  const operations = useOperations()
  const disabled = operations.isPending('gearing')
  const save = (change: ControllerChange) =>
    void operations.run({ key: 'gearing', operation: 'saveGearing', failure: saveFailure }, () =>
      controls.update(change),
    )
  return (
    <Surface as="section" title="Virtual shifting">
      <Stack gap={4}>
        <Select
          label="Gears"
          options={presets}
          value={gearPreset}
          disabled={disabled}
          onChange={(preset) => save({ gearPreset: preset })}
        />
        <RadioChoice
          look="list"
          label="Shifting"
          options={shiftStyles}
          value={shiftStyle}
          disabled={disabled}
          onChange={(style) => save({ shiftStyle: style })}
        />
        <RadioChoice
          look="list"
          label="Send gears as"
          options={gearingModes}
          value={gearingMode}
          disabled={disabled}
          onChange={(mode) => save({ gearingMode: mode })}
        />
        <SaveFailure error={operations.errorOf('gearing')} />
      </Stack>
    </Surface>
  )
}
