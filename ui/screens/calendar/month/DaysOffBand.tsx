import { formatDateRange } from '#core/base/day-words.ts'
import { addDays, type Day, daysBetween, weekdayOf } from '#core/base/days.ts'
import type { CalendarBreak } from '#core/contract/records/calendar-records.ts'
import { classes } from '../../../kit/classes.ts'
import { breakTitle } from '../sheets/break-words.ts'
import styles from './DaysOffBand.module.css'
import type { StartBreakDrag } from './use-break-drag.ts'

/** Days off in the cell of one of their days. */
export function DaysOffBand(props: {
  readonly planBreak: CalendarBreak
  readonly date: Day
  readonly today: Day
  readonly onOpen: (planBreak: CalendarBreak) => void
  readonly onDragStart: StartBreakDrag
}) {
  const { planBreak, date, today, onOpen, onDragStart } = props
  const { start, end } = planBreak
  const isFirst = date === start
  const isLast = date === end
  const sunday = addDays(date, 6 - weekdayOf(date))
  const days = daysBetween(date, end < sunday ? end : sunday) + 1
  const name = planBreak.name.trim() || 'Days off'
  return (
    <div
      className={classes(styles.band, isFirst && styles.first, isLast && styles.last)}
      onPointerDown={(event) => onDragStart(event, planBreak, 'move', date)}
    >
      {isFirst && (
        <span
          className={classes(styles.grip, styles.startGrip)}
          aria-hidden="true"
          onPointerDown={(event) => onDragStart(event, planBreak, 'start', date)}
        />
      )}
      {(isFirst || weekdayOf(date) === 0) && (
        <button
          type="button"
          className={styles.name}
          style={{ width: `calc(${days * 100}% - 16px)` }}
          aria-label={`${breakTitle(name)}, ${formatDateRange(start, end, today)}. Edit`}
          data-track="edit-days-off"
          onClick={() => onOpen(planBreak)}
        >
          {name}
        </button>
      )}
      {isLast && (
        <span
          className={classes(styles.grip, styles.endGrip)}
          aria-hidden="true"
          onPointerDown={(event) => onDragStart(event, planBreak, 'end', date)}
        />
      )}
    </div>
  )
}
