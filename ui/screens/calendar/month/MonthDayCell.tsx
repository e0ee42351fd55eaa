import type { PointerEvent as PointerPress } from 'react'
import { formatShortDate, splitDay } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { CalendarBreak } from '#core/contract/records/calendar-records.ts'
import type { CalendarWeekDay } from '#core/contract/records/schedule-views.ts'
import {
  buildDayItems,
  type DayItem,
  type PlannedItem,
  type StepsByWorkout,
} from '#core/schedule/day-items.ts'
import { classes } from '../../../kit/classes.ts'
import { Icon } from '../../../kit/Icon.tsx'
import { CalendarEntryChip } from './CalendarEntryChip.tsx'
import { DaysOffBand } from './DaysOffBand.tsx'
import styles from './MonthDayCell.module.css'
import type { StartBreakDrag } from './use-break-drag.ts'

interface MonthDayCellProps {
  readonly day: CalendarWeekDay
  /** The first day of the month that is shown. */
  readonly month: Day
  readonly today: Day
  readonly riderWeek: readonly WeekSlot[]
  readonly steps: StepsByWorkout
  readonly isTarget: boolean
  readonly draggedKey: EntityId | undefined
  readonly onAdd?: ((day: Day) => void) | undefined
  readonly onOpenEntry: (item: DayItem) => void
  readonly onOpenBreak: (planBreak: CalendarBreak) => void
  readonly onBreakDragStart: StartBreakDrag
  readonly onRideDragStart?: ((event: PointerPress<HTMLElement>, item: PlannedItem) => void) | undefined
}

export function MonthDayCell(props: MonthDayCellProps) {
  const { day, month, today, riderWeek, steps, onAdd, onRideDragStart } = props
  const { date, planBreak } = day
  const items = buildDayItems(day, today, riderWeek, steps)
  const isToday = date === today
  const name = formatShortDate(date, today)
  return (
    <section
      className={classes(
        styles.cell,
        date.slice(0, 7) !== month.slice(0, 7) && styles.outside,
        isToday && styles.today,
        props.isTarget && styles.target,
      )}
      aria-label={name}
      aria-current={isToday ? 'date' : undefined}
      data-date={date}
    >
      <header className={styles.head}>
        <span className={styles.number}>{splitDay(date)[2]}</span>
        {isToday && <span className={styles.now}>Today</span>}
        {onAdd && (
          <button
            type="button"
            className={styles.add}
            aria-label={`Add a ride to ${name}`}
            title="Add a ride"
            data-track="add-ride"
            onClick={() => onAdd(date)}
          >
            <Icon name="plus" />
          </button>
        )}
      </header>
      {planBreak && (
        <DaysOffBand
          planBreak={planBreak}
          date={date}
          today={today}
          onOpen={props.onOpenBreak}
          onDragStart={props.onBreakDragStart}
        />
      )}
      {day.isEvent && items.length === 0 && !planBreak && <p className={styles.event}>Event day</p>}
      {items.map((item) => (
        <CalendarEntryChip
          key={item.key}
          item={item}
          dragging={props.draggedKey === item.key}
          onOpenEntry={props.onOpenEntry}
          onDragStart={
            onRideDragStart && item.kind === 'planned' ? (event) => onRideDragStart(event, item) : undefined
          }
        />
      ))}
    </section>
  )
}
