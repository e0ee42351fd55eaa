import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { WeekdayReading } from '#core/schedule/rhythm/weekday-reading.ts'
import { weekSlotsByDay } from '#core/schedule/usual-week.ts'
import type { AnsweredProposals } from './proposal-answers.ts'
import { WeekDayCell } from './WeekDayCell.tsx'
import styles from './WeekDaysRow.module.css'

interface WeekDaysRowProps {
  readonly slots: readonly WeekSlot[]
  /** Only when the rider has rides. */
  readonly readings?: readonly WeekdayReading[] | undefined
  readonly selected: number | undefined
  readonly answered: AnsweredProposals
  readonly onSelect: (weekday: number) => void
}

/** The rider's usual week, a cell for each day. */
export function WeekDaysRow({ slots, readings, selected, answered, onSelect }: WeekDaysRowProps) {
  return (
    <div className={styles.row}>
      {weekSlotsByDay(slots).map((slot, weekday) => (
        <WeekDayCell
          // biome-ignore lint/suspicious/noArrayIndexKey: a weekday is its index
          key={weekday}
          weekday={weekday}
          slot={slot}
          reading={readings?.[weekday]}
          selected={weekday === selected}
          answered={answered.get(weekday)?.what}
          onOpen={() => onSelect(weekday)}
        />
      ))}
    </div>
  )
}
