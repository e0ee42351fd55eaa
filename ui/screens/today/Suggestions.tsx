import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import { FailedNotice } from '../../kit/operations/FailedNotice.tsx'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { useStartRide } from '../../parts/services/use-start-ride.ts'
import { SuggestedRides } from './suggested/SuggestedRides.tsx'
import { useSuggestions } from './suggested/use-suggestions.ts'
import type { TodayDesk } from './use-today-desk.ts'

const failure = 'Couldn’t open this workout'

interface SuggestionsProps {
  readonly desk: TodayDesk
  /** They stand in the place of the day's card. */
  readonly asCard?: boolean
}

/** The suggested rides of a day, which the rider can start right away. */
export function Suggestions({ desk, asCard = false }: SuggestionsProps) {
  const { home, reload, open } = desk
  const startRide = useStartRide()
  const { workouts } = usePlatform()
  const { run, errorOf, dismiss } = useOperations()
  const suggestions = useSuggestions(home)

  async function ride({ id }: WorkoutSummary): Promise<void> {
    const spec = { key: 'rideSuggested', operation: 'getWorkout', failure }
    const result = await run(spec, async () => {
      const workout = await workouts.get(id)
      if (!workout) throw new Error('It is no longer in your library.')
      return workout
    })
    if (result.ok) startRide?.(result.value)
  }

  return (
    <>
      <FailedNotice
        failure={failure}
        error={errorOf('rideSuggested')}
        onDismiss={() => dismiss('rideSuggested')}
      />
      <SuggestedRides
        suggestions={suggestions}
        asCard={asCard}
        onOpen={(workout) => open({ kind: 'suggested', workout })}
        onRide={startRide && ((workout) => void ride(workout))}
        onRetry={reload}
      />
    </>
  )
}
