import { SwitchRow } from '../../kit/form/SwitchRow.tsx'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { Stack } from '../../kit/Layout.tsx'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { Surface } from '../../kit/Surface.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { SaveFailure, saveFailure } from '../../parts/settings/SaveFailure.tsx'
import { ChangesWithoutAsking } from './ChangesWithoutAsking.tsx'

export function PlansSection({ openPlanChanges }: { readonly openPlanChanges: boolean }) {
  const { onboarding } = usePlatform()
  const { picksOwnRides } = useObservableValue(onboarding.state)
  const operations = useOperations()
  const ask = (on: boolean) =>
    void operations.run(
      { key: 'planAsks', operation: 'setPlanAsks', failure: saveFailure },
      on ? onboarding.askAboutPlansAgain : onboarding.pickOwnRides,
    )
  return (
    <Surface as="section" title="Plans">
      <Stack>
        {picksOwnRides !== undefined && (
          <div>
            <SwitchRow
              label="Ask about a goal and a plan"
              description="Turned off when you said you pick your own rides."
              checked={!picksOwnRides}
              pending={operations.isPending('planAsks')}
              onChange={ask}
            />
            <SaveFailure error={operations.errorOf('planAsks')} />
          </div>
        )}
        <ChangesWithoutAsking initiallyOpen={openPlanChanges} />
      </Stack>
    </Surface>
  )
}
