import { Button } from '../kit/Button.tsx'
import { useObservableValue } from '../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../kit/hooks/use-platform.tsx'
import { Notice } from '../kit/Notice.tsx'
import { stripFailurePrefix } from '../kit/operations/strip-failure-prefix.ts'
import { openFailure } from '../rides/index.ts'
import { moveFailure } from './MoveWorkoutDialog.tsx'
import { OperationNotice } from './OperationNotice.tsx'
import { savingFailure } from './questions/use-felt-question.ts'
import type { TodayDesk } from './use-today-desk.ts'

/** What failed of the rider's actions on Today. */
export function BoardNotices({ desk }: { readonly desk: TodayDesk }) {
  const { place, actions, questions, onOpenYourWeek } = desk
  const { week } = usePlatform()
  const weekError = useObservableValue(week.loadError)
  const { felt, missed } = questions
  return (
    <>
      {place.error && (
        <Notice tone="error" title={openFailure} onDismiss={place.dismissError}>
          {stripFailurePrefix(place.error, openFailure)}
        </Notice>
      )}
      {weekError && onOpenYourWeek && (
        <Notice
          tone="error"
          title="Couldn't load your schedule"
          action={<Button onClick={() => void week.reload()}>Try again</Button>}
        >
          {weekError}
        </Notice>
      )}
      <OperationNotice operations={questions.week.operations} slot="respond" failure={savingFailure} />
      <OperationNotice operations={actions.operations} slot="moveToToday" failure={moveFailure} />
      <OperationNotice
        operations={felt.operations}
        slot="felt"
        failure={savingFailure}
        onRetry={felt.retry}
      />
      <OperationNotice
        operations={missed.operations}
        slot="missed"
        failure={savingFailure}
        onRetry={missed.retry}
      />
    </>
  )
}
