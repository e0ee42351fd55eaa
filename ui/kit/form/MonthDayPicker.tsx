import { Check } from 'lucide-react'
import { type ReactNode, useId } from 'react'
import { formatLongDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import { Group } from '../Group.tsx'
import styles from './MonthDayPicker.module.css'
import { MonthGrid, monthOf } from './MonthGrid.tsx'

interface MonthDayPickerProps {
  readonly label: string
  readonly value: Day | undefined
  readonly onChange: (day: Day) => void
  readonly isSelectable: (day: Day) => boolean
  /** Any day of the month to open on. */
  readonly initialMonth: Day
  readonly minMonth?: Day
  readonly maxMonth?: Day
  readonly today: Day
  /** Where the thing is now: shown, but not to be picked. */
  readonly current?: Day
  readonly currentLabel?: string
  readonly hint?: ReactNode
}

export function MonthDayPicker(props: MonthDayPickerProps) {
  const { value, today, current, currentLabel = 'where it is now', isSelectable } = props
  const id = useId()
  const canPick = (day: Day) => day !== current && isSelectable(day)
  return (
    <Group
      className={styles.picker}
      aria-label={props.label}
      aria-describedby={props.hint ? `${id}hint` : undefined}
    >
      <MonthGrid
        initialMonth={props.initialMonth}
        minMonth={props.minMonth}
        maxMonth={props.maxMonth}
        canPick={canPick}
        picked={value}
        letters={3}
        draw={(day, attributes) => (
          <button
            {...attributes}
            type="button"
            className={styles.day}
            data-today={day === today || undefined}
            data-current={day === current || undefined}
            aria-label={[formatLongDate(day), day === current && currentLabel, day === today && 'today']
              .filter(Boolean)
              .join(', ')}
            aria-pressed={day === value}
            disabled={!canPick(day)}
            onClick={() => props.onChange(day)}
          >
            {day === value ? <Check aria-hidden="true" /> : Number(day.slice(8))}
          </button>
        )}
        below={(month) =>
          current &&
          monthOf(current) === month && (
            <p className={styles.legend} aria-hidden="true">
              <span className={styles.currentMark} /> {currentLabel}
            </p>
          )
        }
      />
      {props.hint && (
        <p id={`${id}hint`} className={styles.hint}>
          {props.hint}
        </p>
      )}
    </Group>
  )
}
