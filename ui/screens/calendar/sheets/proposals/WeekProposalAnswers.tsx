import { weekdayNames } from '#core/base/day-words.ts'
import type { WeekQuestion } from '#core/schedule/rhythm/week-question.ts'
import { proposalActionWords, proposalChoices } from '#core/words/week-proposals.ts'
import { Button } from '../../../../kit/Button.tsx'
import { LinkButton } from '../../../../kit/LinkButton.tsx'

/** The choice picks one of the readings of a day that disagree. */
export type AnswerProposal = (answer: 'switch' | 'keep', choice?: number) => void

export interface WeekProposalAnswersProps {
  readonly proposal: WeekQuestion
  readonly pending: boolean
  readonly onAnswer: AnswerProposal
  readonly onEdit: () => void
}

/** The answers to a proposal, as the calendar shows them. */
export function WeekProposalAnswers({ proposal, pending, onAnswer, onEdit }: WeekProposalAnswersProps) {
  return (
    <>
      {proposalChoices(proposal, proposalActionWords).map(({ label, index, judge }) => (
        <Button
          key={index}
          disabled={pending}
          data-track={judge ? 'proposal-answer' : 'proposal-yes'}
          data-track-id={judge}
          onClick={() => onAnswer('switch', index)}
        >
          {label}
        </Button>
      ))}
      <Button disabled={pending} onClick={() => onAnswer('keep')}>
        Keep my week
      </Button>
      <LinkButton disabled={pending} data-track="edit-usual-day" onClick={onEdit}>
        Edit {weekdayNames[proposal.weekday]}…
      </LinkButton>
    </>
  )
}
