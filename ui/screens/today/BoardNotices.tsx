import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { FailedNotice } from '../../kit/operations/FailedNotice.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { openFailure } from '../rides/index.ts'
import { type BoardAction, boardFailures } from './today-failures.ts'
import type { TodayDesk } from './use-today-desk.ts'

/** What failed of the rider's actions on Today. */
export function BoardNotices({ desk }: { readonly desk: TodayDesk }) {
  const { place, operations, questions } = desk
  const { week } = usePlatform()
  const weekError = useObservableValue(week.loadError)
  const retries: { readonly [Action in BoardAction]?: (() => void) | undefined } = {
    felt: questions.felt.retry,
    missed: questions.missed.retry,
  }
  return (
    <>
      <FailedNotice failure={openFailure} error={place.error} onDismiss={place.dismissError} />
      <FailedNotice
        failure="Couldn’t load your schedule"
        error={weekError}
        onRetry={() => void week.reload()}
      />
      {(Object.keys(boardFailures) as BoardAction[]).map((action) => (
        <FailedNotice
          key={action}
          failure={boardFailures[action]}
          error={operations.errorOf(action)}
          onRetry={retries[action]}
          onDismiss={() => operations.dismiss(action)}
        />
      ))}
    </>
  )
}
