import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useUnits } from '../../../parts/services/use-units.ts'
import { NumberRow } from './NumberRow.tsx'
import { shownWeight, typedWeight } from './weight-input.ts'

export function WeightRow({ onChanged }: { readonly onChanged: () => void }) {
  const { athlete } = usePlatform()
  const { weightKg } = useObservableValue(athlete.settings)
  const { weightUnit } = useUnits()
  const isSet = weightKg !== undefined
  return (
    <NumberRow
      // what is being typed in one unit means nothing in the other
      key={weightUnit}
      label="Weight"
      labelNote="(optional)"
      unit={weightUnit}
      inputMode="decimal"
      optional
      value={isSet ? shownWeight(weightKg, weightUnit) : undefined}
      unsetWords="Not set"
      source={!isSet && 'Used for watts per kilo, and for the load of rides without a power meter.'}
      {...(isSet ? {} : { changeLabel: 'Add' })}
      onSave={async (weight) => {
        await athlete.update({
          weightKg: weight === undefined ? undefined : typedWeight(weight, weightUnit, weightKg),
        })
        onChanged()
      }}
    />
  )
}
