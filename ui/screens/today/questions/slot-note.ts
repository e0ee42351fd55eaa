import type { ReactNode } from 'react'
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
  | { readonly kind: 'question'; readonly question: PlanQuestion }
  | { readonly kind: 'standing'; readonly standing: StandingChange }
  | { readonly kind: 'proposal'; readonly proposal: WeekQuestion }

interface NoteCandidates {
  readonly asksFtp: boolean
  readonly missed: ReactNode
  readonly felt: string | undefined
  readonly feedback: ChangeFeedback | undefined
  readonly said: SaidElsewhere | undefined
  readonly question: PlanQuestion | undefined
  readonly standing: StandingChange | undefined
  readonly week: string | undefined
  readonly proposal: WeekQuestion | undefined
  readonly changedWeeks: ReactNode
}

/** The most pressing one. */
export function slotNote(candidates: NoteCandidates): SlotNote | undefined {
  const { asksFtp, missed, felt, feedback, said, question, standing, week, proposal, changedWeeks } =
    candidates
  if (asksFtp) return { kind: 'ftp' }
  if (missed) return { kind: 'missed', card: missed }
  if (felt) return { kind: 'felt', words: felt }
  if (feedback) return { kind: 'feedback', feedback }
  if (said) return { kind: 'said', said }
  if (question) return { kind: 'question', question }
  if (standing) return { kind: 'standing', standing }
  if (week) return { kind: 'week', words: week }
  if (proposal) return { kind: 'proposal', proposal }
  return changedWeeks ? { kind: 'missed', card: changedWeeks } : undefined
}
