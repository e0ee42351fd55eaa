import { Check } from 'lucide-react'
import { type ReactNode, useId } from 'react'
import { Group } from '../Group.tsx'
import styles from './PillChoice.module.css'

export interface PillOption<Value extends string> {
  readonly value: Value
  readonly label: ReactNode
  readonly hint?: ReactNode
  /** The option's name in usage records. */
  readonly track?: string
}

export interface PillChoiceProps<Value extends string> {
  readonly label?: ReactNode
  /** The id of a label that stands elsewhere. */
  readonly labelledBy?: string
  readonly hint?: ReactNode
  readonly options: readonly PillOption<Value>[]
  readonly value: Value | undefined
  readonly onChange: (value: Value) => void
  readonly disabled?: boolean
}

/** One answer of a few, each as a pill. */
export function PillChoice<Value extends string>(props: PillChoiceProps<Value>) {
  const id = useId()
  return (
    <Group
      className={styles.choice}
      aria-labelledby={props.labelledBy ?? `${id}label`}
      aria-describedby={props.hint ? `${id}hint` : undefined}
    >
      {!props.labelledBy && (
        <span id={`${id}label`} className={styles.label}>
          {props.label}
        </span>
      )}
      {props.hint && (
        <p id={`${id}hint`} className={styles.hint}>
          {props.hint}
        </p>
      )}
      <div className={styles.pills}>
        {props.options.map((option) => {
          const chosen = option.value === props.value
          return (
            <button
              key={option.value}
              type="button"
              className={styles.pill}
              aria-pressed={chosen}
              disabled={props.disabled}
              data-track={option.track}
              onClick={() => props.onChange(option.value)}
            >
              {chosen && <Check aria-hidden="true" />}
              <span>
                {option.label}
                {option.hint && <span className={styles.optionHint}> {option.hint}</span>}
              </span>
            </button>
          )
        })}
      </div>
    </Group>
  )
}
