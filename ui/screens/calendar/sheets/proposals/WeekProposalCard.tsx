import { useState } from 'react'
import { weekdayNames } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { RideHistoryEntry } from '#core/contract/records/ride-views.ts'
import type { WeekQuestion } from '#core/schedule/rhythm/week-question.ts'
import { capitalize } from '#core/words/phrases.ts'
import {
  oldRidesWords,
  proposalChoices,
  proposalQuestion,
  proposalYesWords,
} from '#core/words/week-proposals.ts'
import { Button, type ButtonProps } from '../../../../kit/Button.tsx'
import { Group } from '../../../../kit/Group.tsx'
import { LinkButton } from '../../../../kit/LinkButton.tsx'
import { Text } from '../../../../kit/Text.tsx'
import { AppNote } from '../../../../parts/theme/AppNote.tsx'
import { WhyButton } from '../../../../parts/why/WhyButton.tsx'
import { WhySheet } from '../../../../parts/why/WhySheet.tsx'
import type { AnswerProposal } from './WeekProposalAnswers.tsx'
import styles from './WeekProposalCard.module.css'
import { weekProposalWhy } from './week-proposal-why.ts'

interface WeekProposalCardProps {
  readonly proposal: WeekQuestion
  readonly today: Day
  readonly rides: readonly RideHistoryEntry[]
  /** The answer that is being saved. */
  readonly inFlight?: { readonly answer: 'switch' | 'keep'; readonly choice?: number } | undefined
  readonly onAnswer: AnswerProposal
  readonly onEdit?: (() => void) | undefined
}

/** A proposal about the usual week, as Today shows it. */
export function WeekProposalCard(props: WeekProposalCardProps) {
  const { proposal, today, rides, inFlight, onAnswer, onEdit } = props
  const { weekday } = proposal
  const words = proposalQuestion(proposal)
  const [isExplained, setExplained] = useState(false)
  const oldRides = oldRidesWords(proposal)
  const disabled = inFlight !== undefined
  const isSaving = (answer: 'switch' | 'keep', choice = 0) =>
    inFlight?.answer === answer && (answer === 'keep' || (inFlight.choice ?? 0) === choice)

  const answersFor = (answer: AnswerProposal, size?: ButtonProps['size']) => (
    <Group aria-label={words} className={styles.answers}>
      {proposalChoices(proposal, proposalYesWords).map(({ label, index, judge }) => (
        <Button
          key={index}
          size={size}
          loading={isSaving('switch', index)}
          disabled={disabled}
          data-track={judge ? 'proposal-answer' : 'proposal-yes'}
          data-track-id={judge}
          onClick={() => answer('switch', index)}
        >
          {label}
        </Button>
      ))}
      <Button size={size} loading={isSaving('keep')} disabled={disabled} onClick={() => answer('keep')}>
        Keep my week
      </Button>
    </Group>
  )

  return (
    <>
      <AppNote
        card
        when="Today"
        label="Ormelo’s suggestion for your week"
        actions={
          <>
            {answersFor(onAnswer, 'large')}
            <div className={styles.quiet}>
              {onEdit && (
                <LinkButton disabled={disabled} data-track="edit-usual-day" onClick={onEdit}>
                  Edit {weekdayNames[weekday]}…
                </LinkButton>
              )}
              <WhyButton onClick={() => setExplained(true)} />
            </div>
          </>
        }
      >
        <Text as="h2" size="heading">
          {words}
        </Text>
        {oldRides && <small>{capitalize(oldRides)}.</small>}
      </AppNote>
      {isExplained && (
        <WhySheet
          why={weekProposalWhy(proposal, rides, today)}
          decide={answersFor((answer, choice) => {
            setExplained(false)
            onAnswer(answer, choice)
          })}
          onClose={() => setExplained(false)}
        />
      )}
    </>
  )
}
