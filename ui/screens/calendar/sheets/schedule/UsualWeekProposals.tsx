import { useId } from 'react'
import { shortWeekdayNames, weekdayNames } from '#core/base/day-words.ts'
import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { WeekQuestion } from '#core/schedule/rhythm/week-question.ts'
import type { WeekdayReading } from '#core/schedule/rhythm/weekday-reading.ts'
import { weekSlotOf } from '#core/schedule/usual-week.ts'
import { unbrokenLengths } from '#core/words/durations.ts'
import { slotLengthWord } from '#core/words/usual-day.ts'
import {
  proposalChoices,
  proposalEvidence,
  proposalQuestion,
  readingProvenance,
} from '#core/words/week-proposals.ts'
import { Button } from '../../../../kit/Button.tsx'
import { Chip } from '../../../../kit/Chip.tsx'
import { classes } from '../../../../kit/classes.ts'
import { Stack } from '../../../../kit/Layout.tsx'
import { Text } from '../../../../kit/Text.tsx'
import { type AnsweredProposals, type ProposalInFlight, proposalsByDay } from './proposal-answers.ts'
import { evidenceMark } from './slot-evidence.ts'
import styles from './UsualWeekProposals.module.css'

interface UsualWeekProposalsProps {
  readonly slots: readonly WeekSlot[]
  readonly readings: readonly WeekdayReading[]
  readonly proposals: readonly WeekQuestion[]
  readonly answered: AnsweredProposals
  readonly inFlight: ProposalInFlight | undefined
  readonly onAnswer: (proposal: WeekQuestion, answer: 'switch' | 'keep', choice?: number) => void
  /** Shows this weekday alone. */
  readonly only?: number
}

/** What the rider's rides suggest to change about their usual week. */
export function UsualWeekProposals(props: UsualWeekProposalsProps) {
  const { proposals, answered, only } = props
  const byDay = proposalsByDay(proposals)
  if (only !== undefined) return <DayRow {...props} weekday={only} proposal={byDay.get(only)} />
  const weekdays = weekdayNames.map((_, weekday) => weekday)
  const shown = weekdays.filter((weekday) => byDay.has(weekday) || answered.has(weekday))
  if (shown.length === 0) return null
  return (
    <>
      <ul className={styles.days}>
        {shown.map((weekday) => (
          <li key={weekday}>
            <b>{shortWeekdayNames[weekday]}</b>
            <DayRow {...props} weekday={weekday} proposal={byDay.get(weekday)} />
          </li>
        ))}
      </ul>
      <Text size="small" tone="quiet">
        Your rides suggest no changes to your other days.
      </Text>
    </>
  )
}

type DayRowProps = UsualWeekProposalsProps & {
  readonly weekday: number
  readonly proposal: WeekQuestion | undefined
}

function DayRow(props: DayRowProps) {
  const { weekday, slots, answered, proposal } = props
  const slot = weekSlotOf(slots, weekday)
  const answer = answered.get(weekday)
  return (
    <div className={classes(styles.day, proposal && !answer && styles.asked)}>
      <span className={styles.set}>{slot ? slotLengthWord(slot) : '—'}</span>
      {answer ? (
        <p role="status">
          {answer.words} <Chip tone="muted">{answer.what === 'switched' ? 'Switched' : 'Kept'}</Chip>
        </p>
      ) : proposal ? (
        <ProposalAnswers {...props} proposal={proposal} />
      ) : (
        <Evidence reading={props.readings[weekday]} slot={slot} />
      )}
    </div>
  )
}

function ProposalAnswers(props: DayRowProps & { readonly proposal: WeekQuestion }) {
  const { proposal, inFlight, onAnswer } = props
  const id = useId()
  const keepWords = proposal.answers ? 'Keep as set' : 'Keep'
  const disabled = inFlight !== undefined
  const isSaving = (answer: 'switch' | 'keep', choice?: number) =>
    inFlight?.proposal.weekday === proposal.weekday &&
    inFlight.answer === answer &&
    inFlight.choice === choice
  return (
    <Stack gap={1}>
      <p id={id}>{proposalQuestion(proposal)}</p>
      <p className={styles.evidence}>{unbrokenLengths(proposalEvidence(proposal))}</p>
      <div className={styles.answers}>
        {proposalChoices(proposal, () => 'Switch').map(({ label, index, judge }) => (
          <Button
            key={index}
            variant={index === 0 ? 'primary' : 'secondary'}
            aria-describedby={id}
            loading={isSaving('switch', index)}
            disabled={disabled}
            data-track={judge && 'proposal-answer'}
            data-track-id={judge}
            onClick={() => onAnswer(proposal, 'switch', index)}
          >
            {label}
          </Button>
        ))}
        <Button
          aria-describedby={id}
          loading={isSaving('keep')}
          disabled={disabled}
          onClick={() => onAnswer(proposal, 'keep')}
        >
          {keepWords}
        </Button>
      </div>
    </Stack>
  )
}

function Evidence(props: {
  readonly reading: WeekdayReading | undefined
  readonly slot: WeekSlot | undefined
}) {
  const { reading, slot } = props
  if (!reading) return null
  const mark = evidenceMark(reading, slot !== undefined && slot.kind !== 'off')
  const day = weekdayNames[reading.weekday]
  return (
    <div className={styles.evidence}>
      <p>
        {readingProvenance(reading)} {mark && <Chip tone={mark.dim ? 'muted' : 'neutral'}>{mark.words}</Chip>}
      </p>
      {reading.kind === 'leaning' && (
        <p>
          You ride some {day}s, not often enough yet for Ormelo to suggest adding {day}.
        </p>
      )}
    </div>
  )
}
