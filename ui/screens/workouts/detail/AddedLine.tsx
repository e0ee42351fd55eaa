import { formatRelativeDay } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import styles from './AddedLine.module.css'

/** Says that a workout is on the calendar now, and takes it off again. */
export function AddedLine({
  added,
  onSeeWeek,
  onUndone,
}: {
  readonly added: ScheduledWorkout
  readonly onSeeWeek: ((day: Day) => void) | undefined
  readonly onUndone: () => void
}) {
  const { schedule } = usePlatform()
  const { run, isPending, errorOf } = useOperations()
  const today = useToday()
  const error = errorOf('undoAdd')
  const undo = async () => {
    const result = await run({ key: 'undoAdd', operation: 'removeRide', failure: "Couldn't undo that" }, () =>
      schedule.removeRide(added.id),
    )
    if (result.ok) onUndone()
  }
  return (
    <>
      <p role="status" className={styles.line}>
        <span>
          <em>{added.name}</em> is on your calendar for {formatRelativeDay(added.date, today)}.
        </span>
        {onSeeWeek && <LinkButton onClick={() => onSeeWeek(added.date)}>See your week</LinkButton>}
        <LinkButton disabled={isPending('undoAdd')} onClick={undo}>
          Undo
        </LinkButton>
      </p>
      {error && <Notice tone="error">{error}</Notice>}
    </>
  )
}
