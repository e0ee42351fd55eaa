import type { LibraryImportStatus } from '#core/contract/records/session-state.ts'
import { tooFewDaysText } from '#core/words/plans.ts'
import type { FirstWeekObstacle } from '#platform/schedule/first-week.ts'

/** Why there is no first week to begin with. */
export function obstacleWords(
  obstacle: FirstWeekObstacle,
  library: Pick<LibraryImportStatus, 'state'>,
): string {
  if (obstacle.kind === 'tooFewDays') return tooFewDaysText(obstacle)
  return library.state === 'ready' || library.state === 'failed'
    ? 'The library has no plan for this yet.'
    : 'The library is on its way. Your week shows here in a moment.'
}
