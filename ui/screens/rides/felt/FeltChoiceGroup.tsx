import { Check } from 'lucide-react'
import { useId } from 'react'
import { moveThroughRadios } from '../../../kit/form/radio-keys.ts'
import styles from './FeltQuestions.module.css'

export interface FeltChoice<Value extends string> {
  readonly value: Value
  readonly word: string
  /** What the word feels like; choices that have one stand side by side as a scale. */
  readonly gloss?: string
}

/** One question with its choices. Moving to a choice answers it. */
export function FeltChoiceGroup<Value extends string>(props: {
  readonly question: string
  readonly choices: readonly FeltChoice<Value>[]
  readonly answer: Value | undefined
  readonly onAnswer: (value: Value) => void
}) {
  const { question, choices, answer, onAnswer } = props
  const id = useId()
  const chosen = choices.findIndex(({ value }) => value === answer)
  return (
    <div className={styles.question}>
      <p id={id} className={styles.words}>
        {question}
      </p>
      <div
        role="radiogroup"
        aria-labelledby={id}
        className={choices[0]?.gloss ? styles.scale : styles.pills}
        onKeyDown={(event) => {
          const next = moveThroughRadios(event)
          if (next !== undefined) onAnswer(choices[next]!.value)
        }}
      >
        {choices.map(({ value, word, gloss }, index) => (
          // biome-ignore lint/a11y/useSemanticElements: the browser's own radio buttons can't hold a gloss
          <button
            key={value}
            type="button"
            role="radio"
            aria-checked={index === chosen}
            aria-label={gloss && `${word}, ${gloss}`}
            tabIndex={index === Math.max(0, chosen) ? 0 : -1}
            className={styles.choice}
            data-track="felt"
            data-track-id={value}
            onClick={() => onAnswer(value)}
          >
            {!gloss && index === chosen && <Check size={16} aria-hidden="true" />}
            <span>{word}</span>
            {gloss && <small>{gloss}</small>}
          </button>
        ))}
      </div>
    </div>
  )
}
