import { OptionCard } from '../../../kit/form/OptionCard.tsx'
import { moveThroughRadios } from '../../../kit/form/radio-keys.ts'
import styles from './FitChoice.module.css'

export type RidesFit = 'written' | 'shorter'

const choices: readonly { readonly value: RidesFit; readonly words: string }[] = [
  { value: 'written', words: 'Use the plan as written' },
  { value: 'shorter', words: 'Use shorter versions that fit' },
]

/** What becomes of rides that are longer than their day. */
export function FitChoice(props: { readonly value: RidesFit; readonly onChange: (value: RidesFit) => void }) {
  const { value, onChange } = props
  return (
    <div
      role="radiogroup"
      aria-label="Rides that don't fit"
      className={styles.choice}
      onKeyDown={(event) => {
        const next = moveThroughRadios(event)
        if (next !== undefined) onChange(choices[next]!.value)
      }}
    >
      {choices.map((choice) => (
        <OptionCard
          key={choice.value}
          size="compact"
          title={choice.words}
          chosen={choice.value === value}
          tabIndex={choice.value === value ? 0 : -1}
          onClick={() => onChange(choice.value)}
        />
      ))}
    </div>
  )
}
