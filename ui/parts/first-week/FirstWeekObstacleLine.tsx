import type { FirstWeekObstacle } from '#platform/schedule/first-week.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../services/use-platform.tsx'
import { obstacleWords } from './obstacle-words.ts'

export function FirstWeekObstacleLine({ obstacle }: { readonly obstacle: FirstWeekObstacle }) {
  const library = useObservableValue(usePlatform().plans.library)
  return <p role="status">{obstacleWords(obstacle, library)}</p>
}
