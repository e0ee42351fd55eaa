import type { Day } from '#core/base/days.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'
import { answeredWords, type SaidThere } from '#core/words/changes/change-words.ts'
import { InsetSentence } from './InsetSentence.tsx'

interface AnsweredInsetProps {
  readonly said: SaidThere
  readonly change?: PlanChange | undefined
  readonly today: Day
}

/** On the card of a ride whose question was answered on another device. */
export function AnsweredInset({ said, change, today }: AnsweredInsetProps) {
  return <InsetSentence>{answeredWords(said, change, today)}</InsetSentence>
}
