import type { FeltCard } from '#core/schedule/felt/felt-card.ts'
import { type BendsQuestion, speaksOf } from '#core/schedule/occasions/occasion.ts'

/** What the plan asks the rider next. */
export type PlanQuestion =
  | { readonly kind: 'change' | 'calibrate'; readonly asked: BendsQuestion }
  | { readonly kind: 'felt'; readonly card: FeltCard; readonly asked: BendsQuestion | undefined }

/** The first of the open questions. Those about missed rides have cards of their own. */
export function topPlanQuestion(
  questions: readonly BendsQuestion[],
  felt: FeltCard | undefined,
): PlanQuestion | undefined {
  const isFelt = ({ occasion }: BendsQuestion) => felt !== undefined && occasion.id === felt.occasionId
  const [first] = questions
    .filter((asked) => asked.occasion.source !== 'missed' && !isFelt(asked))
    .toSorted((a, b) => a.speaks - b.speaks)
  if (felt && (!first || speaksOf.felt < first.speaks)) {
    return { kind: 'felt', card: felt, asked: questions.find(isFelt) }
  }
  return first && { kind: first.decision.blocked ? 'calibrate' : 'change', asked: first }
}
