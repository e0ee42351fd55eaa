/*
 * Offers two ways to treat rides that are too long for their day, as a radio group built from
 * cards. The parent owns the value: a click or a key only reports the new choice through onChange.
 * Just the chosen card can be reached with Tab, and keys move between the cards from there.
 */
import { useRef } from 'react'
import { OptionCard } from '../../kit/form/OptionCard.tsx'
import { choiceOfKey } from '../../kit/form/radio-keys.ts'
import styles from './FitChoice.module.css'

export type RidesFit = 'written' | 'shorter'

const choices: readonly { readonly value: RidesFit; readonly words: string }[] = [
  { value: 'written', words: 'Use the plan as written' },
  { value: 'shorter', words: 'Use shorter versions that fit' },
]

/** What becomes of rides that are longer than their day. */
export function FitChoice(props: { readonly value: RidesFit; readonly onChange: (value: RidesFit) => void }) {
  const { value, onChange } = props
  const group = useRef<HTMLDivElement>(null)
  return (
    <div ref={group} role="radiogroup" aria-label="Rides that don't fit" className={styles.choice}>
      {choices.map((choice, index) => (
        <OptionCard
          key={choice.value}
          size="compact"
          title={choice.words}
          chosen={choice.value === value}
          tabIndex={choice.value === value ? 0 : -1}
          onClick={() => onChange(choice.value)}
          onKeyDown={(event) => {
            const next = choiceOfKey(event.key, index, choices.length)
            if (next === undefined) return
            event.preventDefault()
            // Focus moves along with the choice, since the card left behind drops out of the tab
            // order. The lookup needs one button per card, in the order of choices.
            group.current?.querySelectorAll('button')[next]?.focus()
            onChange(choices[next]!.value)
          }}
        />
      ))}
    </div>
  )
}
