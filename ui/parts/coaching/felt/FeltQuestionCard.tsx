import type { Day } from '#core/base/days.ts'
import type { FeltAnswer, FeltCard } from '#core/schedule/felt/felt-card.ts'
import { type FeltQuestion, feltQuestion } from '#core/words/felt-question.ts'
import { Text } from '../../../kit/Text.tsx'
import { AppNote } from '../../theme/AppNote.tsx'
import { AnswerButtons, AnswerStack, QuietWhy } from '../answers/AnswerButtons.tsx'
import { AnswerRow } from '../answers/AnswerRow.tsx'
import styles from '../answers/Answers.module.css'
import { NoteStatus } from '../answers/NoteStatus.tsx'

type FeltCardState =
  { readonly kind: 'said'; readonly words: string } | { readonly kind: 'ask'; readonly card: FeltCard }

interface FeltQuestionCardProps {
  readonly state: FeltCardState
  readonly today: Day
  readonly when?: string
  readonly pending?: FeltAnswer | undefined
  readonly onAnswer: (answer: FeltAnswer) => void
  readonly onWhy?: (() => void) | undefined
  readonly always?: boolean | undefined
  /** In place of the card's own lead. */
  readonly overdue?: string | undefined
}

const noteLabel = 'Ormelo’s note on your rides'

/** What the feel of the last rides leads to: a question, a note, or what came of the answer. */
export function FeltQuestionCard(props: FeltQuestionCardProps) {
  const { state, today, when = 'Today' } = props
  if (state.kind === 'said') {
    return (
      <AppNote when={when} label={noteLabel} card>
        <NoteStatus>{state.words}</NoteStatus>
      </AppNote>
    )
  }
  const asked = feltQuestion(state.card, today)
  return (
    <AppNote
      when={when}
      label={asked.question ? 'Ormelo’s question about your rides' : noteLabel}
      card
      actions={
        asked.question && (
          <FeltAnswers {...props} {...asked} kind={state.card.kind} question={asked.question} />
        )
      }
    >
      <p className={asked.question && styles.line}>{props.overdue ?? asked.lead}</p>
      {asked.question && (
        <Text as="h2" size="heading">
          {asked.question}
        </Text>
      )}
    </AppNote>
  )
}

function FeltAnswers(
  props: Omit<FeltQuestionCardProps, 'state'> & {
    readonly kind: FeltCard['kind']
    readonly question: string
    readonly answers: FeltQuestion['answers']
  },
) {
  const { kind, question, answers, pending, onAnswer, onWhy, always = false } = props
  if (kind === 'reason') {
    return (
      <AnswerStack quiet={onWhy && <QuietWhy disabled={pending !== undefined} onWhy={onWhy} />}>
        <AnswerButtons
          label={question}
          pending={answers.find(({ answer }) => answer === pending)?.label}
          answers={answers.map(({ answer, label }) => ({ label, onClick: () => onAnswer(answer) }))}
        />
      </AnswerStack>
    )
  }
  const yes = answers.find(({ answer }) => answer === 'yes')
  if (!yes) return null
  return (
    <AnswerRow
      headline={question}
      yes={yes.label}
      always={always && kind !== 'test'}
      pending={pending === 'yes' || pending === 'always' ? pending : pending && 'not_now'}
      onAnswer={(answer) => onAnswer(answer === 'not_now' ? 'no' : answer)}
      onWhy={onWhy}
    />
  )
}
