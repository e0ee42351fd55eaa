import { useId, useState } from 'react'
import type { ComposeQuestion } from '#core/workouts/composer/compose-questions.ts'
import { CardChoice } from '../../../kit/form/CardChoice.tsx'
import { RadioChoice } from '../../../kit/form/RadioChoice.tsx'
import { Stack } from '../../../kit/Layout.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { Text } from '../../../kit/Text.tsx'
import { answerWords, moreAnswerWords, questionWords } from './question-words.ts'

interface QuestionPickerProps {
  readonly question: ComposeQuestion
  readonly value: string
  readonly onChange: (value: string) => void
}

const inCards: readonly ComposeQuestion['ask'][] = [
  'kind',
  'shape',
  'ramp',
  'overunder',
  'overunderPower',
  'setsOrOne',
  'shorter',
]

/** One thing that the rider's words left open. */
export function QuestionPicker({ question, value, onChange }: QuestionPickerProps) {
  const id = useId()
  const [showsMore, setShowsMore] = useState(false)
  const answers = answerWords(question)
  const more = moreAnswerWords(question)
  if (!inCards.includes(question.ask)) {
    return <RadioChoice label={questionWords(question)} options={answers} value={value} onChange={onChange} />
  }
  return (
    <Stack>
      <Text id={id} size="label">
        {questionWords(question)}
      </Text>
      <CardChoice
        aria-labelledby={id}
        size="compact"
        options={answers.map(({ value: own, label, meaning }) => ({
          value: own,
          title: label,
          description: meaning,
        }))}
        value={value}
        onChange={onChange}
      />
      {more.length > 0 &&
        (showsMore ? (
          <RadioChoice
            label="Show all kinds"
            options={more.map(({ value: own, label }) => ({ value: own, label }))}
            value={value}
            onChange={onChange}
          />
        ) : (
          <LinkButton style={{ justifySelf: 'start' }} onClick={() => setShowsMore(true)}>
            Show all kinds
          </LinkButton>
        ))}
    </Stack>
  )
}
