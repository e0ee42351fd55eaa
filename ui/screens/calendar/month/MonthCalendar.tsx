import type { CSSProperties } from 'react'
import { formatMonthYear, shortWeekdayNames } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { CalendarBreak, ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { CalendarWeek } from '#core/contract/records/schedule-views.ts'
import type { DayItem, PlannedItem, StepsByWorkout } from '#core/schedule/day-items.ts'
import { classes } from '../../../kit/classes.ts'
import { Surface } from '../../../kit/Surface.tsx'
import { DragGhost } from '../drag/DragGhost.tsx'
import { useRideDrag } from '../drag/use-ride-drag.ts'
import { CalendarEntryChip } from './CalendarEntryChip.tsx'
import styles from './MonthCalendar.module.css'
import { MonthDayCell } from './MonthDayCell.tsx'
import { MonthWeekSummary } from './MonthWeekSummary.tsx'
import { planRuns } from './plan-runs.ts'
import { useBreakDrag } from './use-break-drag.ts'

interface MonthCalendarProps {
  /** Its first day. */
  readonly month: Day
  readonly weeks: readonly CalendarWeek[]
  readonly today: Day
  readonly riderWeek: readonly WeekSlot[]
  readonly steps: StepsByWorkout
  readonly onOpenEntry: (item: DayItem) => void
  readonly onOpenBreak: (planBreak: CalendarBreak) => void
  readonly onMoveBreak: (planBreak: CalendarBreak, start: Day, end: Day) => void
  readonly onMoveWorkout?: (row: ScheduledWorkout, to: Day) => void
  readonly onAddRide?: (day: Day) => void
}

/** The weeks of a month, with rides and days off that can be dragged to other days. */
export function MonthCalendar(props: MonthCalendarProps) {
  const { month, weeks, today, onMoveWorkout, onAddRide, onOpenBreak, onMoveBreak } = props
  const free = new Set(
    weeks.flatMap(({ days }) =>
      days.filter(({ date, planBreak }) => date >= today && !planBreak).map(({ date }) => date),
    ),
  )
  const breaks = useBreakDrag({ onOpen: onOpenBreak, onMove: onMoveBreak })
  const rides = useRideDrag<PlannedItem>({
    accepts: (day) => free.has(day),
    onDrop: ({ planned }, to) => onMoveWorkout?.(planned, to),
  })
  const isTarget = (day: Day) =>
    breaks.preview ? day >= breaks.preview.start && day <= breaks.preview.end : rides.target === day
  return (
    <Surface as="section" padding="none" aria-label={formatMonthYear(month)} className={styles.month}>
      <div className={styles.names} aria-hidden="true">
        <span>Week</span>
        {shortWeekdayNames.map((name) => (
          <span key={name}>{name}</span>
        ))}
      </div>
      {weeks.map((week) => {
        const runs = planRuns(week)
        return (
          <div key={week.start} className={styles.week}>
            {runs.map(({ plan, from, to, label }) => (
              <p
                key={`${plan.scheduleId} ${from}`}
                className={classes(styles.plan, plan.state === 'ended' && styles.ended)}
                style={{ '--from': from, '--to': to + 1 } as CSSProperties}
                title={label}
              >
                {label}
              </p>
            ))}
            <MonthWeekSummary week={week} />
            {week.days.map((day) => (
              <MonthDayCell
                key={day.date}
                {...props}
                day={day}
                isTarget={isTarget(day.date)}
                draggedKey={rides.dragged?.item.key}
                onAdd={free.has(day.date) ? onAddRide : undefined}
                onBreakDragStart={breaks.start}
                onRideDragStart={
                  onMoveWorkout ? (event, item) => rides.start(event, item, day.date) : undefined
                }
              />
            ))}
          </div>
        )
      })}
      {rides.dragged && (
        <DragGhost dragged={rides.dragged} ghost={rides.ghost}>
          <CalendarEntryChip item={rides.dragged.item} />
        </DragGhost>
      )}
    </Surface>
  )
}
