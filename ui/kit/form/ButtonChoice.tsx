import { Check } from 'lucide-react'
import { pressUnless } from '../press-unless.ts'
import styles from './Choice.module.css'
import { ChoiceFrame, type ChoiceOption, type ChoiceProps } from './ChoiceFrame.tsx'

interface ButtonOption<Value extends string> extends ChoiceOption<Value> {
  /** Announced only: the screen listens for the key itself. */
  readonly shortcut?: string
}

interface ButtonChoiceProps<Value extends string> extends ChoiceProps<Value> {
  readonly look?: 'segments' | 'pills'
  readonly options: readonly ButtonOption<Value>[]
}

/**
 * One of a few, each a button of its own: for what is shown or set at once, where moving along must not
 * choose, and where the arrow keys belong to the screen. Answers to a question are a `RadioChoice`.
 */
export function ButtonChoice<Value extends string>({
  look = 'segments',
  options,
  value,
  onChange,
  disabled = false,
  track,
  ...frame
}: ButtonChoiceProps<Value>) {
  return (
    <ChoiceFrame {...frame} look={look} role="group">
      {options.map((option) => {
        const chosen = option.value === value
        return (
          <button
            key={option.value}
            type="button"
            className={styles.option}
            aria-pressed={chosen}
            aria-keyshortcuts={option.shortcut}
            data-track={track}
            data-track-id={track && option.value}
            {...pressUnless(disabled, () => onChange(option.value))}
          >
            {look === 'pills' && chosen && <Check aria-hidden="true" />}
            <span>
              {option.label}
              {option.hint && <small> {option.hint}</small>}
            </span>
          </button>
        )
      })}
    </ChoiceFrame>
  )
}
