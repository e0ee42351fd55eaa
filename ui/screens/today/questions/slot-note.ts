import type { ReactNode } from 'react'
import { present } from '#core/base/present.ts'
import type { WeekQuestion } from '#core/schedule/rhythm/week-question.ts'
import type { SaidElsewhere } from '#platform/schedule/said-elsewhere.ts'
import type { PlanQuestion } from './plan-question.ts'
import type { StandingChange } from './standing-change.ts'
import type { ChangeFeedback } from './use-plan-answers.ts'

/** What the one place for notes under the day's card holds. */
export type SlotNote =
  | { readonly kind: 'ftp' }
  | { readonly kind: 'missed'; readonly card: ReactNode }
  | { readonly kind: 'felt' | 'week'; readonly words: string }
  | { readonly kind: 'feedback'; readonly feedback: ChangeFeedback }
  | { readonly kind: 'said'; readonly said: SaidElsewhere }
  | ({ readonly kind: 'question'; readonly question: PlanQuestion } & AfterAnswer)
  | { readonly kind: 'standing'; readonly standing: StandingChange }
  | ({ readonly kind: 'proposal'; readonly proposal: WeekQuestion } & AfterAnswer)

interface AfterAnswer {
  /** What came of the question before, which the rider may want to take back. */
  readonly before?: SlotNote
}

interface NoteCandidates {
  readonly ftp: 'asked' | 'answered' | undefined
  readonly missed: ReactNode
  /** What came of an answer about missed rides. */
  readonly missedTold: ReactNode
  readonly felt: string | undefined
  readonly feedback: ChangeFeedback | undefined
  readonly said: SaidElsewhere | undefined
  readonly question: PlanQuestion | undefined
  readonly standing: StandingChange | undefined
  readonly week: string | undefined
  readonly proposal: WeekQuestion | undefined
  readonly changedWeeks: ReactNode
}

/** The most pressing one: what is asked comes before what came of another answer. */
export function slotNote(candidates: NoteCandidates): SlotNote | undefined {
  const { ftp, missed, feedback, question, standing, week, proposal, changedWeeks } = candidates
  if (ftp === 'asked') return { kind: 'ftp' }
  if (missed) return { kind: 'missed', card: missed }
  if (feedback && hasFailed(feedback)) return { kind: 'feedback', feedback }
  const after = present<AfterAnswer>({ before: changeNote(candidates) })
  if (question) return { kind: 'question', question, ...after }
  const told = toldNote(candidates)
  if (standing && !told) return { kind: 'standing', standing }
  if (proposal) return { kind: 'proposal', proposal, ...after }
  if (told) return told
  if (week) return { kind: 'week', words: week }
  return changedWeeks ? { kind: 'missed', card: changedWeeks } : undefined
}

/** What came of the rider's last answer. */
function toldNote(candidates: NoteCandidates): SlotNote | undefined {
  const { ftp, missedTold, felt, said } = candidates
  if (ftp === 'answered') return { kind: 'ftp' }
  if (felt && !missedTold) return { kind: 'felt', words: felt }
  return changeNote(candidates) ?? (said && { kind: 'said', said })
}

/** What an answer changed of the plan. */
function changeNote({ missedTold, feedback }: NoteCandidates): SlotNote | undefined {
  if (missedTold) return { kind: 'missed', card: missedTold }
  return feedback && { kind: 'feedback', feedback }
}

/** The rider still has to do something about it. */
function hasFailed({ kind }: ChangeFeedback): boolean {
  return kind === 'undoFailed' || kind === 'refused' || kind === 'dayTaken'
}
