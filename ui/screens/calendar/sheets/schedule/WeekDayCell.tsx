import { shortWeekdayNames, weekdayNames } from '#core/base/day-words.ts'
import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { WeekdayReading } from '#core/schedule/rhythm/weekday-reading.ts'
import { formatMinutes } from '#core/words/durations.ts'
import { slotLengthWord } from '#core/words/usual-day.ts'
import { classes } from '../../../../kit/classes.ts'
import { Text } from '../../../../kit/Text.tsx'
import type { AnsweredProposal } from './proposal-answers.ts'
import { slotEvidenceWords, slotMatchesEvidence, slotStateWords } from './slot-evidence.ts'
import styles from './WeekDaysRow.module.css'

interface WeekDayCellProps {
  readonly weekday: number
  readonly slot: WeekSlot | undefined
  readonly reading: WeekdayReading | undefined
  readonly selected: boolean
  readonly answered: AnsweredProposal['what'] | undefined
  readonly onOpen: () => void
}

const answeredWords = { switched: 'Switched', kept: 'Kept' } as const

export function WeekDayCell({ weekday, slot, reading, selected, answered, onOpen }: WeekDayCellProps) {
  const isLearned = slot !== undefined && slot.kind !== 'off' && slot.source !== 'asked'
  const evidence =
    isLearned && reading && slotMatchesEvidence(slot, reading) ? slotEvidenceWords(reading) : undefined
  const learned = isLearned && slot.learnedCount ? `from ${slot.learnedCount} rides` : undefined
  const source = answered ? answeredWords[answered] : (evidence ?? learned)
  const hint = slot ? undefined : slotStateWords(reading)
  return (
    <button
      type="button"
      className={classes(
        styles.cell,
        !slot && styles.unknown,
        slot?.kind === 'off' && styles.off,
        answered === 'switched' && styles.switched,
      )}
      aria-pressed={selected}
      aria-label={[
        weekdayNames[weekday],
        dayWords(slot),
        evidence,
        hint !== 'Not set' && hint?.toLowerCase(),
        answered,
      ]
        .filter(Boolean)
        .join(', ')}
      data-track="week-day-cell"
      data-track-id={weekday}
      onClick={onOpen}
    >
      <Text as="span" size="small" tone="soft">
        {shortWeekdayNames[weekday]}
      </Text>
      <span className={styles.length}>{slot ? slotLengthWord(slot) : '—'}</span>
      {hint && <span className={styles.source}>{hint}</span>}
      {source && (
        <span className={classes(styles.source, !answered && source === evidence && styles.dim)}>
          {source}
        </span>
      )}
    </button>
  )
}

function dayWords(slot: WeekSlot | undefined): string {
  if (!slot) return 'not set'
  if (slot.kind === 'off') return 'off'
  return slot.minutes === undefined ? 'a riding day' : `up to ${formatMinutes(slot.minutes)}`
}
