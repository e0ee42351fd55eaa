/*
 * Shows the answers about a ride as a short list, and swaps the list for the questions when the
 * rider chooses to add or edit. Both views read the same answers hook, which lives in the panel
 * itself, so answers and their status outlast opening and closing. The hook picks the newest of
 * the stored response and what was given here, and saves through the caller's function. The
 * explanation is a sheet with its own open state.
 */
import { useId, useState } from 'react'
import type { RideResponse } from '#core/contract/records/ride-records.ts'
import { type FeltField, feltAnswerWords } from '#core/words/felt.ts'
import { Button } from '../../../kit/Button.tsx'
import { Row } from '../../../kit/Layout.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { StudiesList } from '../../../parts/why/StudiesList.tsx'
import { WhyButton } from '../../../parts/why/WhyButton.tsx'
import { WhySection } from '../../../parts/why/WhyDialog.tsx'
import { WhySheet } from '../../../parts/why/WhySheet.tsx'
import { NoValue } from '../NoValue.tsx'
import { askedFields, type FeltAsked } from './asked-fields.ts'
import { FeltKept } from './FeltKept.tsx'
import styles from './FeltPanel.module.css'
import { FeltQuestions } from './FeltQuestions.tsx'
import { feltStudies, feltWhy } from './felt-why.tsx'
import { useFeltAnswers } from './use-felt-answers.ts'

/**
 * Required makes the caller state all three facts about the ride, so the defaults in askedFields
 * never apply here.
 */
interface FeltPanelProps extends Required<FeltAsked> {
  readonly response: RideResponse | undefined
  readonly expectedRpe: number | undefined
  readonly onSave: (response: RideResponse) => Promise<void>
  /**
   * Without it the panel offers no way to dismiss.
   */
  readonly onDismiss?: () => void
}

/**
 * Keyed by every felt field, so a new field fails to compile until it has a label.
 */
const labels: Readonly<Record<FeltField, string>> = {
  endedWhy: 'Stopped early',
  turnedDownWhy: 'Intensity down',
  rpe: 'How hard',
  legs: 'Legs',
  room: 'Room',
}

/** How a ride felt, as the rider told it, with the way to tell more. */
export function FeltPanel({ response, expectedRpe, onSave, onDismiss, ...asked }: FeltPanelProps) {
  // Closing needs no save step, because each answer is saved when it is given.
  const [isOpen, setOpen] = useState(false)
  const [isExplained, setExplained] = useState(false)
  const titleId = useId()
  // With later set, a change counts as edited only if a response was already known when the panel
  // first rendered. Someone who adds a first answer here and then corrects it is not editing an
  // earlier one.
  const answers = useFeltAnswers({ known: response, later: true, expectedRpe, save: onSave })
  const words = feltAnswerWords(answers.response)
  // One answer of any kind is enough: it turns 'Add' into a quieter 'Edit' and takes the dismiss
  // button away, even when other questions still read as not answered.
  const isAnswered = Object.values(words).some(Boolean)
  return (
    <Surface
      as="section"
      inRow={!isOpen}
      title="How it felt"
      titleId={titleId}
      titleAside={
        isOpen ? (
          <Row as="span" gap={3}>
            <WhyButton label="Why? How it felt" onClick={() => setExplained(true)} />
            <Button onClick={() => setOpen(false)}>Done</Button>
          </Row>
        ) : (
          <Row as="span" gap={3}>
            {!isAnswered && onDismiss && (
              <Button variant="ghost" onClick={onDismiss}>
                Dismiss
              </Button>
            )}
            <Button
              {...(isAnswered ? { variant: 'ghost', flush: 'end' } : {})}
              aria-describedby={titleId}
              onClick={() => setOpen(true)}
            >
              {isAnswered ? 'Edit' : 'Add'}
            </Button>
          </Row>
        )
      }
    >
      {isOpen ? (
        <>
          <FeltQuestions
            {...asked}
            response={answers.response}
            expectedRpe={expectedRpe}
            onAnswer={answers.answer}
          />
          <FeltKept answers={answers} />
        </>
      ) : (
        <dl className={styles.answers}>
          {askedFields(asked, answers.response).map((field) => (
            <div key={field}>
              <dt>{labels[field]}</dt>
              <dd>{words[field] ?? <NoValue words="Not answered" />}</dd>
            </div>
          ))}
        </dl>
      )}
      {isExplained && (
        <WhySheet why={feltWhy(answers.response, asked.askHowHard)} onClose={() => setExplained(false)}>
          <WhySection label="The studies">
            <StudiesList studies={feltStudies} />
          </WhySection>
        </WhySheet>
      )}
    </Surface>
  )
}
