import type { Day } from '#core/base/days.ts'
import type { InputIssue } from '#core/training/goals/goal-input.ts'
import { daysAwayWords, eventKindChoices } from '#core/words/goals.ts'
import { DateField } from '../../../kit/form/DateField.tsx'
import { RadioChoice } from '../../../kit/form/RadioChoice.tsx'
import { GoalIssues } from './GoalLines.tsx'
import type { GoalAnswers } from './goal-answers.ts'

export interface GoalFieldsProps {
  readonly answers: GoalAnswers
  readonly onChange: (part: Partial<GoalAnswers>) => void
  readonly today: Day
  readonly issues: readonly InputIssue[]
}

export function EventFields({ answers, onChange, today, issues }: GoalFieldsProps) {
  const { eventKind, date } = answers
  return (
    <>
      <RadioChoice
        label="Which event?"
        options={eventKindChoices}
        value={eventKind === 'gravel' ? 'fondo' : eventKind}
        track="goal-event"
        onChange={(value) => onChange({ eventKind: value })}
      />
      <DateField
        label="When is it?"
        value={date}
        min={today}
        hint={date >= today ? daysAwayWords(date, today) : undefined}
        onChange={(day) => onChange({ date: day })}
      />
      <GoalIssues issues={issues} />
    </>
  )
}
