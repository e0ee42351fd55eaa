import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { LoadingLine } from '../../kit/LoadingLine.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { GoalFlow } from './GoalFlow.tsx'

/** Sets or changes what the rider trains for, and the plan that leads there. */
export function GoalScreen({ change = false }: { readonly change?: boolean | undefined }) {
  const { goals, onboarding } = usePlatform()
  const isReady = [useObservableValue(goals.loaded), useObservableValue(onboarding.loaded)].every(Boolean)
  return isReady ? <GoalFlow isChange={change} /> : <LoadingLine>Loading your goals…</LoadingLine>
}
