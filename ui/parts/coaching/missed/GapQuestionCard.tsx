import { type ReactNode, useState } from 'react'
import type { GapQuestion, InjuryLevel } from '#core/schedule/missed/missed-proposal.ts'
import type { RideBrief } from '#core/schedule/planned-wish.ts'
import {
  gapAnswers,
  gapQuestionHeadline,
  injuryLevels,
  injuryQuestion,
  moreGapAnswers,
  rideAsPlannedLabel,
} from '#core/words/missed/missed-words.ts'
import type { GapAnswer } from '#platform/schedule/missed-store.ts'
import { TodayCard } from '../../today/TodayCard.tsx'
import { AnswerButtons, AnswerStack, QuietAnswer, QuietWhy } from '../answers/AnswerButtons.tsx'
import styles from './GapQuestionCard.module.css'

interface GapQuestionCardProps {
  readonly step: GapQuestion['step']
  readonly days: number
  readonly todayRide?: RideBrief | undefined
  readonly canRide: boolean
  readonly link?: ReactNode
  /** The label of the answer that is being saved. */
  readonly pending?: string | undefined
  readonly defaultOpen?: boolean
  readonly onAnswer: (answer: GapAnswer, label: string) => void
  readonly onInjury: (level: InjuryLevel, label: string) => void
  readonly onWhy: () => void
}

/** Asks what kept the rider off the bike, or what an injured rider can ride. */
export function GapQuestionCard(props: GapQuestionCardProps) {
  return props.step === 'injury' ? <InjuryQuestion {...props} /> : <ReasonQuestion {...props} />
}

function InjuryQuestion({ link, pending, onInjury, onWhy }: GapQuestionCardProps) {
  return (
    <TodayCard rest={{ title: injuryQuestion }} chips={['Today']} link={link}>
      <AnswerStack quiet={<QuietWhy disabled={pending !== undefined} onWhy={onWhy} />}>
        <AnswerButtons label={injuryQuestion} pending={pending} answers={answersOf(injuryLevels, onInjury)} />
      </AnswerStack>
    </TodayCard>
  )
}

function ReasonQuestion(props: GapQuestionCardProps) {
  const { days, todayRide, canRide, link, pending, defaultOpen = false, onAnswer, onWhy } = props
  const [isOpen, setOpen] = useState(defaultOpen)
  const headline = gapQuestionHeadline(days)
  const asPlanned = rideAsPlannedLabel(todayRide, canRide)
  return (
    <TodayCard rest={{ title: headline }} chips={['Today']} link={link}>
      <AnswerStack
        quiet={
          <>
            {!isOpen && (
              <>
                <QuietAnswer label="Something else" pending={pending} onClick={() => setOpen(true)} />
                <QuietAnswer
                  label={asPlanned}
                  track="ride-as-planned"
                  pending={pending}
                  onClick={() => onAnswer('ride_as_planned', asPlanned)}
                />
              </>
            )}
            <QuietWhy disabled={pending !== undefined} onWhy={onWhy} />
          </>
        }
      >
        <AnswerButtons label={headline} pending={pending} answers={answersOf(gapAnswers, onAnswer)} />
        <p className={styles.hint}>
          <strong>{gapAnswers.still_sick}</strong>: no rides until you’re better.
        </p>
        {isOpen && (
          <AnswerButtons
            label="Something else"
            size="medium"
            focusFirst={!defaultOpen}
            pending={pending}
            answers={answersOf(moreGapAnswers, onAnswer)}
          />
        )}
      </AnswerStack>
    </TodayCard>
  )
}

function answersOf<Answer extends string>(
  labels: Readonly<Record<Answer, string>>,
  onAnswer: (answer: NoInfer<Answer>, label: string) => void,
) {
  return (Object.keys(labels) as Answer[]).map((answer) => ({
    label: labels[answer],
    onClick: () => onAnswer(answer, labels[answer]),
  }))
}
