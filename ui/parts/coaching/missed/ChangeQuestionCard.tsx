import type { ReactNode } from 'react'
import type { EntityId } from '#core/base/ids.ts'
import { TodayCard } from '../../today/TodayCard.tsx'
import { AnswerRow } from '../answers/AnswerRow.tsx'
import type { PlanAnswer } from '../answers/question-props.ts'

/** Whether the rides after time off may get easier. */
export interface MissedChangeQuestion {
  readonly occasionId: EntityId
  readonly headline: string
  readonly yes: string
  readonly always: boolean
  readonly pending?: PlanAnswer | undefined
  readonly onAnswer: (answer: PlanAnswer) => void
  readonly onWhy: () => void
}

interface ChangeQuestionCardProps {
  readonly question: MissedChangeQuestion
  readonly link?: ReactNode
}

export function ChangeQuestionCard({ question, link }: ChangeQuestionCardProps) {
  return (
    <TodayCard rest={{ title: question.headline }} chips={['Today']} link={link}>
      <AnswerRow {...question} keys={false} />
    </TodayCard>
  )
}
