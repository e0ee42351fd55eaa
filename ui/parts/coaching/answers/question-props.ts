export type PlanAnswer = 'yes' | 'not_now' | 'always'

/** A question about the plan with its answers, wherever it stands. */
export interface QuestionProps {
  readonly headline: string
  /** The label of the answer. */
  readonly yes: string
  readonly line?: string | undefined
  /** "Always do this for me" is offered too. */
  readonly always?: boolean | undefined
  readonly pending?: PlanAnswer | undefined
  readonly onAnswer: (answer: PlanAnswer) => void
  readonly onWhy?: (() => void) | undefined
  /** Y and N answer from anywhere on the screen. */
  readonly keys?: boolean | undefined
}
