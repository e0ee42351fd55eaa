import type { AthleteChange } from '#platform/rider/athlete-store.ts'
import { ButtonChoice } from '../../kit/form/ButtonChoice.tsx'
import { Stack } from '../../kit/Layout.tsx'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { Surface } from '../../kit/Surface.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { useUnits } from '../../parts/services/use-units.ts'
import { SaveFailure, saveFailure } from '../../parts/settings/SaveFailure.tsx'
import styles from './sections.module.css'

const weightUnits = [
  { value: 'kg', label: 'kg' },
  { value: 'lb', label: 'lb' },
] as const
const clocks = [
  { value: '24h', label: '24-hour' },
  { value: '12h', label: '12-hour' },
] as const

export function UnitsSection() {
  const { athlete } = usePlatform()
  const { weightUnit, clock } = useUnits()
  const operations = useOperations()
  const save = (change: AthleteChange) =>
    void operations.run({ key: 'units', operation: 'saveUnits', failure: saveFailure }, () =>
      athlete.update(change),
    )
  return (
    <Surface as="section" title="Units">
      <Stack>
        <div className={styles.row}>
          <span>Weight</span>
          <ButtonChoice
            aria-label="Weight"
            options={weightUnits}
            value={weightUnit}
            onChange={(unit) => save({ weightUnit: unit })}
          />
        </div>
        <div className={styles.row}>
          <span>Clock</span>
          <ButtonChoice
            aria-label="Clock"
            options={clocks}
            value={clock}
            onChange={(next) => save({ clock: next })}
          />
        </div>
        <SaveFailure error={operations.errorOf('units')} />
      </Stack>
    </Surface>
  )
}
