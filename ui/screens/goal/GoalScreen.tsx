import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { LoadingLine } from '../../kit/LoadingLine.tsx'
import { Screen } from '../../kit/Screen.tsx'
import { GoalsFailedNotice } from '../../parts/goals/GoalsFailedNotice.tsx'
import { useAreLoaded } from '../../parts/services/use-are-loaded.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { GoalFlow } from './GoalFlow.tsx'

/** Sets or changes what the rider trains for, and the plan that leads there. */
export function GoalScreen({ change = false }: { readonly change?: boolean | undefined }) {
  const { goals, onboarding } = usePlatform()
  const isLoaded = useAreLoaded(goals, onboarding)
  const loadError = useObservableValue(goals.loadError)
  if (isLoaded) return <GoalFlow isChange={change} />
  if (loadError === undefined) return <LoadingLine>Loading your goals…</LoadingLine>
  return (
    <Screen titleId="goal-title" title={change ? 'Change goal' : 'Set a goal'}>
      <GoalsFailedNotice />
    </Screen>
  )
}
