import type { Day } from '#core/base/days.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'
import { ChangeNoteCard, PlanNoteCard } from '../../../parts/coaching/index.ts'
import { feedbackWords } from './feedback-words.ts'
import type { ChangeFeedback, PlanAnswers } from './use-plan-answers.ts'

interface FeedbackNoteProps {
  readonly feedback: ChangeFeedback
  readonly answers: PlanAnswers
  readonly today: Day
  /** The planned ride it is about. */
  readonly row: ScheduledWorkout | undefined
  readonly onWhy: (change: PlanChange) => void
}

/** What came of the rider's answer about another day than today, or about the FTP. */
export function FeedbackNote({ feedback, answers, today, row, onWhy }: FeedbackNoteProps) {
  const made = feedback.kind === 'answered' && feedback.answer !== 'not_now' ? feedback.made[0] : undefined
  const words = feedbackWords(feedback, today, row, made)
  const change = feedback.kind === 'undoFailed' ? feedback.change : made
  if (!change) return <PlanNoteCard words={words} />
  return (
    <ChangeNoteCard
      change={change}
      today={today}
      words={words}
      pending={answers.pending === change.id}
      onUndo={made && (() => answers.undo(made))}
      retry={feedback.kind === 'undoFailed' ? feedback.retry : undefined}
      onWhy={() => onWhy(change)}
    />
  )
}
