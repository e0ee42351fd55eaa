import { ChevronLeft, ChevronRight } from 'lucide-react'
import { type KeyboardEvent, type ReactNode, type TableHTMLAttributes, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { addMonths, formatMonthYear, monthGridRange, weekdayNames } from '#core/base/day-words.ts'
import { addDays, type Day, daysBetween } from '#core/base/days.ts'
import { IconButton } from '../IconButton.tsx'
import styles from './MonthGrid.module.css'

interface MonthGridProps extends Omit<TableHTMLAttributes<HTMLTableElement>, 'children'> {
  /** Any day of the month to open on. */
  readonly initialMonth: Day
  readonly minMonth?: Day | undefined
  readonly maxMonth?: Day | undefined
  readonly canPick: (day: Day) => boolean
  /** Takes the focus first, while it is shown. */
  readonly picked: Day | undefined
  /** How many letters of each weekday head its column. */
  readonly letters: 2 | 3
  /** Draws a day's button, which takes these attributes. */
  readonly draw: (day: Day, attributes: DayAttributes) => ReactNode
  readonly below?: (month: Day) => ReactNode
}

interface DayAttributes {
  readonly 'data-day': Day
  readonly tabIndex: number
  readonly onKeyDown: (event: KeyboardEvent) => void
}

const daySteps: Readonly<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -7,
  ArrowDown: 7,
}
/** How far the arrows look for the next day that can be picked. */
const farthestStep = 62

/** A month at a time, with a button for each day. The arrow keys go from day to day, also between months. */
export function MonthGrid(props: MonthGridProps) {
  const { initialMonth, minMonth, maxMonth, canPick, picked, letters, draw, below, ...rest } = props
  const grid = useRef<HTMLTableElement>(null)
  const [month, setMonth] = useState(monthOf(initialMonth))
  const weeks = monthWeeks(month)
  const pickable = weeks.flat().filter((day): day is Day => day !== undefined && canPick(day))
  // one tab stop for the whole month
  const tabStop = pickable.find((day) => day === picked) ?? pickable[0]
  const isOutside = (wanted: Day) =>
    (minMonth !== undefined && wanted < monthOf(minMonth)) ||
    (maxMonth !== undefined && wanted > monthOf(maxMonth))

  const moveFocus = (event: KeyboardEvent, from: Day) => {
    const step = daySteps[event.key]
    if (step === undefined) return
    event.preventDefault()
    let next = addDays(from, step)
    while (!canPick(next)) {
      if (isOutside(monthOf(next)) || Math.abs(daysBetween(from, next)) > farthestStep) return
      next = addDays(next, step)
    }
    if (isOutside(monthOf(next))) return
    // the day has to be drawn before it can take the focus
    flushSync(() => setMonth(monthOf(next)))
    grid.current?.querySelector<HTMLElement>(`[data-day="${next}"]`)?.focus()
  }

  return (
    <>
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
      <table {...rest} ref={grid} className={styles.grid} aria-label={formatMonthYear(month)}>
        <thead>
          <tr>
            {weekdayNames.map((weekday) => (
              <th key={weekday} scope="col" abbr={weekday}>
                {weekday.slice(0, letters)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {weeks.map((week) => (
            <tr key={week.find(Boolean)}>
              {week.map((day, column) => (
                <td key={weekdayNames[column]}>
                  {day &&
                    draw(day, {
                      'data-day': day,
                      tabIndex: day === tabStop ? 0 : -1,
                      onKeyDown: (event) => moveFocus(event, day),
                    })}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      {below?.(month)}
    </>
  )
}

/** A month is known by its first day. */
export function monthOf(day: Day): Day {
  return addMonths(day, 0)
}

/** The month's weeks from Monday; nothing stands where another month's day would. */
function monthWeeks(month: Day): readonly (readonly (Day | undefined)[])[] {
  const { from, to } = monthGridRange(month)
  const weeks: (Day | undefined)[][] = []
  for (let monday = from; monday < to; monday = addDays(monday, 7)) {
    const week = Array.from({ length: 7 }, (_, weekday) => addDays(monday, weekday))
    weeks.push(week.map((day) => (monthOf(day) === month ? day : undefined)))
  }
  return weeks
}
