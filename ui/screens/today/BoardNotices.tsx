import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { FailedNotice } from '../../kit/operations/FailedNotice.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { openFailure } from '../rides/index.ts'
import { moveFailure } from './MoveWorkoutDialog.tsx'
import { savingFailure } from './questions/use-felt-question.ts'
import type { TodayDesk } from './use-today-desk.ts'

/** What failed of the rider's actions on Today. */
export function BoardNotices({ desk }: { readonly desk: TodayDesk }) {
  const { place, actions, questions } = desk
  const { week } = usePlatform()
  const weekError = useObservableValue(week.loadError)
  const { felt, missed } = questions
  const failures = [
    { slot: 'respond', failure: savingFailure, operations: questions.week.operations },
    { slot: 'moveToToday', failure: moveFailure, operations: actions.operations },
    { slot: 'felt', failure: savingFailure, operations: felt.operations, onRetry: felt.retry },
    { slot: 'missed', failure: savingFailure, operations: missed.operations, onRetry: missed.retry },
  ]
  return (
    <>
      <FailedNotice failure={openFailure} error={place.error} onDismiss={place.dismissError} />
      <FailedNotice
        failure="Couldn't load your schedule"
        error={weekError}
        onRetry={() => void week.reload()}
      />
      {failures.map(({ slot, failure, operations, onRetry }) => (
        <FailedNotice
          key={slot}
          failure={failure}
          error={operations.errorOf(slot)}
          onRetry={onRetry}
          onDismiss={() => operations.dismiss(slot)}
        />
      ))}
    </>
  )
}
