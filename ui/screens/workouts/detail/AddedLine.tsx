import { type Day, mondayOf } from '#core/base/days.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { addedRideLine } from '../../../parts/planned-rides/done-lines.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useWay } from '../../../parts/way/way.ts'
import styles from './AddedLine.module.css'

/** Says that a workout is on the calendar now, and takes it off again. */
export function AddedLine({
  added,
  onSeeWeek,
  onUndone,
}: {
  readonly added: ScheduledWorkout
  /** Instead of the way to the calendar. */
  readonly onSeeWeek: ((day: Day) => void) | undefined
  readonly onUndone: () => void
}) {
  const { schedule } = usePlatform()
  const { run, isPending, errorOf } = useOperations()
  const today = useToday()
  const error = errorOf('undoAdd')
  const openWeek = useWay().to({ screen: 'week', week: mondayOf(added.date) })
  const seeWeek = onSeeWeek ? () => onSeeWeek(added.date) : openWeek
  const undo = async () => {
    const result = await run({ key: 'undoAdd', operation: 'removeRide', failure: 'Couldn’t undo that' }, () =>
      schedule.removeRide(added.id),
    )
    if (result.ok) onUndone()
  }
  return (
    <>
      <p role="status" className={styles.line}>
        <span>{addedRideLine(added, today)}</span>
        {seeWeek && <LinkButton onClick={seeWeek}>See your week</LinkButton>}
        <LinkButton disabled={isPending('undoAdd')} onClick={undo}>
          Undo
        </LinkButton>
      </p>
      {error && <Notice tone="error">{error}</Notice>}
    </>
  )
}
