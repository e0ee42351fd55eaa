import { useId } from 'react'
import { useKeptFocus } from '../../kit/hooks/use-kept-focus.ts'
import styles from './RadioGroup.module.css'

export interface RadioChoice<Value extends string> {
  readonly value: Value
  readonly label: string
  readonly hint?: string
}

interface RadioGroupProps<Value extends string> {
  readonly name: string
  readonly legend: string
  readonly choices: readonly RadioChoice<Value>[]
  readonly value: Value
  readonly disabled: boolean
  readonly onChange: (value: Value) => void
}

export function RadioGroup<Value extends string>(props: RadioGroupProps<Value>) {
  return (
    <fieldset className={styles.group}>
      <legend className={styles.legend}>{props.legend}</legend>
      {props.choices.map((choice) => (
        <Choice
          key={choice.value}
          {...choice}
          name={props.name}
          chosen={choice.value === props.value}
          disabled={props.disabled}
          onChoose={() => props.onChange(choice.value)}
        />
      ))}
    </fieldset>
  )
}

interface ChoiceProps extends RadioChoice<string> {
  readonly name: string
  readonly chosen: boolean
  readonly disabled: boolean
  readonly onChoose: () => void
}

function Choice({ name, value, label, hint, chosen, disabled, onChoose }: ChoiceProps) {
  const id = useId()
  const input = useKeptFocus<HTMLInputElement>(disabled)
  return (
    <label className={styles.choice}>
      <input
        ref={input}
        type="radio"
        className={styles.mark}
        name={name}
        value={value}
        checked={chosen}
        disabled={disabled}
        aria-labelledby={`${id}label`}
        aria-describedby={hint ? `${id}hint` : undefined}
        onChange={onChoose}
      />
      <span className={styles.words}>
        <span id={`${id}label`}>{label}</span>
        {hint && (
          <span id={`${id}hint`} className={styles.hint}>
            {hint}
          </span>
        )}
      </span>
    </label>
  )
}
