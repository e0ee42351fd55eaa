import { type PointerEvent, useId, useRef } from 'react'
import { formatShortDate } from '#core/base/day-words.ts'
import { type Day, weekdayOf } from '#core/base/days.ts'
import { MonthGrid } from '../../../kit/form/MonthGrid.tsx'
import { Group } from '../../../kit/Group.tsx'
import { Text } from '../../../kit/Text.tsx'
import styles from './DayRangePicker.module.css'
import { type DayRange, nextRange, orderedRange, pressedRange } from './day-range.ts'

interface DayRangePickerProps {
  readonly label: string
  readonly value: DayRange | undefined
  readonly onChange: (range: DayRange) => void
  readonly initialMonth: Day
  readonly minMonth: Day
  readonly maxMonth: Day
  readonly today: Day
  readonly hint?: string
}

/** Days from a first to a last: pressed and dragged, or pressed one after the other. */
export function DayRangePicker(props: DayRangePickerProps) {
  const { label, value, onChange, today, hint } = props
  const id = useId()
  /** The end that stays put while the pointer is down. */
  const anchor = useRef<Day>(undefined)
  const report = (range: DayRange) => {
    if (range.start !== value?.start || range.end !== value.end) onChange(range)
  }

  const press = (event: PointerEvent) => {
    const button = event.target instanceof Element ? event.target.closest<HTMLElement>('[data-day]') : null
    const day = button?.dataset.day
    if (event.button !== 0 || !button || !day) return
    // the day's own button keeps the pointer, so that it also gets the click
    button.setPointerCapture(event.pointerId)
    const pressed = pressedRange(value, day)
    anchor.current = pressed.anchor
    report(pressed.range)
  }
  const drag = (event: PointerEvent) => {
    if (anchor.current === undefined) return
    const day = dayUnderPoint(event.clientX, event.clientY)
    if (day) report(orderedRange(anchor.current, day))
  }
  const release = () => {
    anchor.current = undefined
  }

  return (
    <Group className={styles.picker} aria-labelledby={`${id}label`} aria-describedby={hint && `${id}hint`}>
      <Text id={`${id}label`} as="span" size="label">
        {label}
      </Text>
      <MonthGrid
        initialMonth={props.initialMonth}
        minMonth={props.minMonth}
        maxMonth={props.maxMonth}
        canPick={() => true}
        picked={value?.start}
        letters={2}
        onPointerDown={press}
        onPointerMove={drag}
        onPointerUp={release}
        onPointerCancel={release}
        draw={(day, attributes) => (
          <button
            {...attributes}
            type="button"
            className={styles.day}
            data-track="pick-day"
            data-track-id={day}
            data-today={day === today || undefined}
            {...shadingOf(day, value)}
            aria-pressed={isWithin(day, value)}
            aria-label={dayLabel(day, value, today)}
            onClick={(event) => {
              // a pointer has picked the day by pressing it
              if (event.detail === 0) onChange(nextRange(value, day))
            }}
          >
            <span>{Number(day.slice(8))}</span>
          </button>
        )}
      />
      {hint && (
        <Text id={`${id}hint`} size="small" tone="quiet" aria-live="polite">
          {hint}
        </Text>
      )}
    </Group>
  )
}

function dayUnderPoint(x: number, y: number): Day | undefined {
  return document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-day]')?.dataset.day
}

function isWithin(day: Day, range: DayRange | undefined): boolean {
  return range !== undefined && range.start <= day && day <= range.end
}

/** The shading runs through a week's row, and is closed at its ends. */
function shadingOf(day: Day, range: DayRange | undefined) {
  if (!range || !isWithin(day, range)) return {}
  const weekday = weekdayOf(day)
  return {
    'data-end': day === range.start || day === range.end || undefined,
    'data-opens': day === range.start || weekday === 0 || undefined,
    'data-closes': day === range.end || weekday === 6 || undefined,
  }
}

function dayLabel(day: Day, range: DayRange | undefined, today: Day): string {
  const isRange = range !== undefined && range.start !== range.end
  return [
    formatShortDate(day, today),
    day === today && 'today',
    isRange && day === range.start && 'first day',
    isRange && day === range.end && 'last day',
  ]
    .filter(Boolean)
    .join(', ')
}
