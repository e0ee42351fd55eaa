import { formatWeekdayDay } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { PickDayReading } from '#core/words/pick-day.ts'
import { Chip } from '../../kit/Chip.tsx'
import { Icon } from '../../kit/Icon.tsx'
import { pressUnless } from '../../kit/press-unless.ts'
import { Text } from '../../kit/Text.tsx'
import styles from './PickDay.module.css'

interface DayPickOptionProps {
  readonly date: Day
  readonly reading: PickDayReading
  readonly suggested: boolean
  readonly selected: boolean
  readonly tabStop: boolean
  readonly onSelect: (day: Day) => void
}

export function DayPickOption({ date, reading, suggested, selected, tabStop, onSelect }: DayPickOptionProps) {
  const { what, usual, longer, disabled } = reading
  const day = formatWeekdayDay(date)
  return (
    // biome-ignore lint/a11y/useSemanticElements: a row that is one button, with its own keys
    <button
      type="button"
      role="radio"
      className={styles.option}
      aria-checked={selected}
      aria-label={[day, suggested && 'suggested', what, usual, longer].filter(Boolean).join(', ')}
      tabIndex={tabStop ? 0 : -1}
      data-track="pick-day"
      data-track-id={date}
      {...pressUnless(disabled, () => onSelect(date))}
    >
      <span className={styles.mark} aria-hidden="true" />
      <Text as="span" size="label" tabular>
        {day}
      </Text>
      <span className={styles.facts}>
        <strong>{what}</strong>
        {usual && <span>{usual}</span>}
        {longer && (
          <span className={styles.longer}>
            <Icon name="longer" /> {longer}
          </span>
        )}
      </span>
      {suggested && <Chip>Suggested</Chip>}
    </button>
  )
}
