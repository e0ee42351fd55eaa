import type { Day } from '#core/base/days.ts'
import type { CalendarBreak } from '#core/contract/records/calendar-records.ts'
import { isPause } from '#core/schedule/missed/pause.ts'
import { Button } from '../../../kit/Button.tsx'
import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'
import type { OperationRunner } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import styles from './sheets.module.css'

const failure = 'Couldn’t delete the days off'

const questions = {
  shift: 'Put your rides back on the days they were due, or leave them where they are.',
  remove: 'Bring back the rides they took off, or leave those skipped.',
  pause: 'Your plan goes on, and its rides come back.',
} as const

/** Asks what becomes of the rides that days off had moved or taken. */
export function RemoveDaysOff(props: {
  readonly daysOff: CalendarBreak
  readonly today: Day
  readonly operations: OperationRunner
  readonly onKeep: () => void
  readonly onRemoved: () => void
}) {
  const { daysOff, today, onKeep, onRemoved } = props
  const { run, isPending, errorOf } = props.operations
  const { schedule } = usePlatform()
  const isDeleting = isPending('delete')
  // the rides lie weeks ahead only because nobody knew when the rider would be back
  const endsPause = isPause(daysOff) && daysOff.end >= today

  const remove = async (reschedule: boolean) => {
    const result = await run({ key: 'delete', operation: 'deleteBreak', failure }, () =>
      schedule.deleteBreak({ breakId: daysOff.id, reschedule }),
    )
    if (result.ok) onRemoved()
  }

  return (
    <div className={styles.parts}>
      <p>
        <strong>Remove “{daysOff.name}”?</strong> {questions[endsPause ? 'pause' : daysOff.mode]}
      </p>
      <FailedNotice failure={failure} error={errorOf('delete')} />
      <div className={styles.stack}>
        <Button size="dialog" variant="primary" loading={isDeleting} autoFocus onClick={() => remove(true)}>
          Put the rides back
        </Button>
        {!endsPause && (
          <Button size="dialog" disabled={isDeleting} onClick={() => remove(false)}>
            Leave them as they are
          </Button>
        )}
        <Button size="dialog" variant="ghost" disabled={isDeleting} onClick={onKeep}>
          Keep the days off
        </Button>
      </div>
    </div>
  )
}
