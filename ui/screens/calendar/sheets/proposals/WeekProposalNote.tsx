import { weekdayNames } from '#core/base/day-words.ts'
import type { WeekQuestion } from '#core/schedule/rhythm/week-question.ts'
import { proposalQuestion } from '#core/words/week-proposals.ts'
import { Group } from '../../../../kit/Group.tsx'
import { AppNote } from '../../../../parts/theme/AppNote.tsx'
import { WhyButton } from '../../../../parts/why/WhyButton.tsx'
import { WeekProposalAnswers, type WeekProposalAnswersProps } from './WeekProposalAnswers.tsx'

interface WeekProposalNoteProps extends WeekProposalAnswersProps {
  /** Where the proposal comes from, such as `from 2024`. */
  readonly marker?: string | undefined
  readonly onWhy?: (why: { readonly kind: 'proposal'; readonly proposal: WeekQuestion }) => void
}

/** A proposal about a day of the usual week, under that day of the calendar. */
export function WeekProposalNote({ marker, onWhy, ...answers }: WeekProposalNoteProps) {
  const { proposal } = answers
  const days = `${weekdayNames[proposal.weekday]}s`
  const label = `Ormelo’s suggestion about your ${days}`
  return (
    <Group aria-label={label} aria-live="polite">
      <AppNote
        when={`about your ${days}`}
        fine={marker}
        actions={
          <>
            <WeekProposalAnswers {...answers} />
            {onWhy && (
              <WhyButton
                label={`Why? ${label}`}
                track="why-proposal"
                onClick={() => onWhy({ kind: 'proposal', proposal })}
              />
            )}
          </>
        }
      >
        {proposalQuestion(proposal)}
      </AppNote>
    </Group>
  )
}
