import { LoadingLine } from '../../kit/LoadingLine.tsx'
import { useAreLoaded } from '../../parts/services/use-are-loaded.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { GoalFlow } from './GoalFlow.tsx'

/** Sets or changes what the rider trains for, and the plan that leads there. */
export function GoalScreen({ change = false }: { readonly change?: boolean | undefined }) {
  const { goals, onboarding } = usePlatform()
  return useAreLoaded(goals, onboarding) ? (
    <GoalFlow isChange={change} />
  ) : (
    <LoadingLine>Loading your goals…</LoadingLine>
  )
}
