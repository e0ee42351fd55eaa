import { Check, ChevronLeft, ChevronRight } from 'lucide-react'
import { type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { addDays, type Day } from '#core/base/days.ts'
import {
  addMonths,
  formatLongDate,
  formatMonthYear,
  monthGridRange,
  shortWeekdayNames,
} from '#core/words/days.ts'
import { IconButton } from '../IconButton.tsx'
import styles from './MonthDayPicker.module.css'

export interface MonthDayPickerProps {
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

const daySteps: Readonly<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -7,
  ArrowDown: 7,
}

export function MonthDayPicker(props: MonthDayPickerProps) {
  const { value, today, current, currentLabel = 'where it is now', isSelectable } = props
  const id = useId()
  const grid = useRef<HTMLTableElement>(null)
  const [month, setMonth] = useState(monthOf(props.initialMonth))
  const weeks = weeksOfMonth(month)
  const canPick = (day: Day) => day !== current && isSelectable(day)
  const pickable = weeks.flat().filter((day): day is Day => day !== undefined && canPick(day))
  // one tab stop for the whole month: the arrows go from day to day
  const tabStop = pickable.find((day) => day === value) ?? pickable[0]
  const isOutside = (wanted: string) =>
    (props.minMonth !== undefined && wanted < monthOf(props.minMonth)) ||
    (props.maxMonth !== undefined && wanted > monthOf(props.maxMonth))

  const moveFocus = (event: KeyboardEvent, from: Day) => {
    const step = daySteps[event.key]
    if (step === undefined) return
    event.preventDefault()
    let next = addDays(from, step)
    while (!canPick(next)) {
      if (isOutside(monthOf(next)) || Math.abs(Date.parse(next) - Date.parse(from)) > 62 * 86_400_000) return
      next = addDays(next, step)
    }
    if (isOutside(monthOf(next))) return
    // the day has to be drawn before it can take the focus
    flushSync(() => setMonth(monthOf(next)))
    grid.current?.querySelector<HTMLElement>(`[data-day="${next}"]`)?.focus()
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset brings a frame and a legend of its own
    <div
      role="group"
      className={styles.picker}
      aria-label={props.label}
      aria-describedby={props.hint ? `${id}hint` : undefined}
    >
      <div className={styles.head}>
        <IconButton
          label="Previous month"
          variant="ghost"
          disabled={isOutside(addMonths(month, -1))}
          onClick={() => setMonth(addMonths(month, -1))}
        >
          <ChevronLeft aria-hidden="true" />
        </IconButton>
        <span className={styles.month} aria-live="polite">
          {formatMonthYear(month)}
        </span>
        <IconButton
          label="Next month"
          variant="ghost"
          disabled={isOutside(addMonths(month, 1))}
          onClick={() => setMonth(addMonths(month, 1))}
        >
          <ChevronRight aria-hidden="true" />
        </IconButton>
      </div>
      <table ref={grid} className={styles.grid}>
        <thead>
          <tr>
            {shortWeekdayNames.map((weekday) => (
              <th key={weekday} scope="col">
                {weekday}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {weeks.map((week) => (
            <tr key={week.find(Boolean)}>
              {week.map((day, column) => (
                <td key={shortWeekdayNames[column]}>
                  {day && (
                    <button
                      type="button"
                      className={styles.day}
                      data-day={day}
                      data-today={day === today || undefined}
                      data-current={day === current || undefined}
                      aria-label={[
                        formatLongDate(day),
                        day === current && currentLabel,
                        day === today && 'today',
                      ]
                        .filter(Boolean)
                        .join(', ')}
                      aria-pressed={day === value}
                      disabled={!canPick(day)}
                      tabIndex={day === tabStop ? 0 : -1}
                      onKeyDown={(event) => moveFocus(event, day)}
                      onClick={() => props.onChange(day)}
                    >
                      {day === value ? <Check aria-hidden="true" /> : Number(day.slice(8))}
                    </button>
                  )}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      {current && monthOf(current) === month && (
        <p className={styles.legend} aria-hidden="true">
          <span className={styles.currentMark} /> {currentLabel}
        </p>
      )}
      {props.hint && (
        <p id={`${id}hint`} className={styles.hint}>
          {props.hint}
        </p>
      )}
    </div>
  )
}

/** A month is known by its first day. */
function monthOf(day: Day): Day {
  return addMonths(day, 0)
}

/** The month's weeks from Monday; nothing stands where another month's day would. */
function weeksOfMonth(month: Day): readonly (readonly (Day | undefined)[])[] {
  const { from, to } = monthGridRange(month)
  const weeks: (Day | undefined)[][] = []
  for (let monday = from; monday < to; monday = addDays(monday, 7)) {
    const week = Array.from({ length: 7 }, (_, weekday) => addDays(monday, weekday))
    weeks.push(week.map((day) => (monthOf(day) === month ? day : undefined)))
  }
  return weeks
}
