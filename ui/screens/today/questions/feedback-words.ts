import type { Day } from '#core/base/days.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'
import { alwaysWords, notNowWords, yesWords } from '#core/words/changes/change-words.ts'
import {
  changeUndoneWords,
  dayTakenQuestion,
  undoBlockedWords,
  undoFailedWords,
} from '#core/words/changes/undo-words.ts'
import type { ChangeFeedback } from './use-plan-answers.ts'

/** Tells the rider what came of an answer. `made`: the change of theirs that it led to. */
export function feedbackWords(
  feedback: ChangeFeedback,
  today: Day,
  row: ScheduledWorkout | undefined,
  made?: PlanChange,
): string {
  switch (feedback.kind) {
    case 'answered':
      if (made) return (feedback.answer === 'always' ? alwaysWords : yesWords)(made, today)
      return notNowWords(feedback.change, today, row?.durationSeconds && Math.round(row.durationSeconds / 60))
    case 'undone':
      return changeUndoneWords(feedback.change, today, feedback.how)
    case 'refused':
      return undoBlockedWords(feedback.why, feedback.change, today)
    case 'dayTaken':
      return dayTakenQuestion(feedback.change, feedback, row)
    case 'undoFailed':
      return undoFailedWords(feedback.change, today)
  }
}
