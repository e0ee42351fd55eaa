import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { usePlatform } from './use-platform.tsx'

/** Whether the plan waits for a rider who is ill or injured: nobody knows when it goes on. */
export function useIsPlanPaused(): boolean {
  return useObservableValue(usePlatform().missed.status).paused !== undefined
}
