import { ChevronDown } from 'lucide-react'
import { Fragment, type ReactNode, useId } from 'react'
import { classes } from '../classes.ts'
import { useKeptFocus } from '../hooks/use-kept-focus.ts'
import { VisuallyHidden } from '../VisuallyHidden.tsx'
import styles from './Field.module.css'

export interface SelectOption<Value extends string> {
  readonly value: Value
  readonly label: string
  readonly separatorBefore?: boolean
}

interface SelectProps<Value extends string> {
  readonly label: ReactNode
  readonly value: Value
  readonly options: readonly SelectOption<Value>[]
  readonly onChange: (value: Value) => void
  readonly disabled?: boolean
  readonly hideLabel?: boolean
}

export function Select<Value extends string>({
  label,
  value,
  options,
  onChange,
  disabled = false,
  hideLabel = false,
}: SelectProps<Value>) {
  const id = useId()
  const control = useKeptFocus<HTMLSelectElement>(disabled)
  const bound = (
    <label htmlFor={id} className={styles.label}>
      {label}
    </label>
  )
  return (
    <div className={styles.field}>
      {hideLabel ? <VisuallyHidden>{bound}</VisuallyHidden> : bound}
      <div className={classes(styles.box, disabled && styles.disabled)}>
        <select
          ref={control}
          id={id}
          value={value}
          disabled={disabled}
          onChange={(event) => {
            const chosen = options.find((option) => option.value === event.target.value)
            if (chosen) onChange(chosen.value)
          }}
        >
          {options.map((option) => (
            <Fragment key={option.value}>
              {option.separatorBefore && <hr />}
              <option value={option.value}>{option.label}</option>
            </Fragment>
          ))}
        </select>
        <ChevronDown className={styles.chevron} aria-hidden="true" />
      </div>
    </div>
  )
}
