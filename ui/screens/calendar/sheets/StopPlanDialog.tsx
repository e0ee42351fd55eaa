import type { Day } from '#core/base/days.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import { schedulePlanTitle } from '#core/words/plan-names.ts'
import { Button } from '../../../kit/Button.tsx'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { DialogActions } from '../../../kit/dialog/DialogActions.tsx'
import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { Text } from '../../../kit/Text.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import styles from './sheets.module.css'
import { useFirstAnswer } from './use-first-answer.ts'

interface StopPlanDialogProps {
  readonly schedule: PlanSchedule
  readonly today: Day
  readonly onClose: () => void
  /** Gets the sentence that tells what happened. */
  readonly onStopped: (sentence: string) => void
}

const failure = 'Couldn’t stop the plan'

export function StopPlanDialog({ schedule, today, onClose, onStopped }: StopPlanDialogProps) {
  const { schedule: service } = usePlatform()
  const { run, isPending, errorOf } = useOperations()
  const remaining = useFirstAnswer({
    operation: 'remainingCount',
    failure: 'Couldn’t check what stopping the plan takes off',
    ask: () => service.remainingCount(schedule.id, today),
  })
  const isStopping = isPending('stop')
  const hasStarted = today >= schedule.startDate
  const title = schedulePlanTitle(schedule)
  const countWords = remaining.state === 'answered' ? stopCountWords(remaining.value, hasStarted) : undefined

  const stop = async () => {
    if (isStopping || !countWords) return
    const result = await run({ key: 'stop', operation: 'removeSchedule', failure }, () =>
      service.remove(schedule.id),
    )
    if (result.ok)
      onStopped(`${title} ${hasStarted ? 'stopped today' : 'is off your calendar'}. ${countWords}`)
  }

  return (
    <Dialog
      size="paused"
      title="Stop the plan"
      trackAs="Stop the plan"
      closeButton={false}
      dismissible={!isStopping}
      onClose={onClose}
    >
      <div className={styles.parts}>
        <p>
          <em>{title}</em> {hasStarted ? 'stops today.' : 'comes off your calendar before it starts.'}
          {countWords && ` ${countWords}`}
        </p>
        <Text size="small" tone="quiet">
          This can’t be undone in one step: you’d start the plan again.
        </Text>
        {remaining.state === 'failed' && <FailedNotice {...remaining} />}
        <FailedNotice failure={failure} error={errorOf('stop')} />
      </div>
      <DialogActions>
        <Button size="dialog" disabled={isStopping} onClick={onClose}>
          Keep it
        </Button>
        <Button size="dialog" variant="primary" disabled={!countWords} loading={isStopping} onClick={stop}>
          Stop the plan
        </Button>
      </DialogActions>
    </Dialog>
  )
}

function stopCountWords(count: number, hasStarted: boolean): string {
  const rest = hasStarted ? '; the rides you have done stay.' : '.'
  if (count === 0) return hasStarted ? `It has no rides still to come${rest}` : 'It has no rides planned.'
  return count === 1 ? `Its 1 planned ride goes${rest}` : `Its ${count} planned rides go${rest}`
}
