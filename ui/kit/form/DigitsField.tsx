import { useId, useState } from 'react'
import { firstFocus } from '../dialog/first-focus.ts'
import styles from './DigitsField.module.css'
import { figureSelection } from './figure-selection.ts'
import { noAutofillMarks } from './no-autofill-marks.ts'

interface DigitsFieldProps {
  readonly label: string
  readonly unit: string
  readonly value: number | undefined
  /** Told with every digit; nothing for an empty field. */
  readonly onChange: (value: number | undefined) => void
  readonly autoFocus?: boolean
}

const fewestDigits = 3

/** One whole number, written large. Whatever else is typed or pasted with it is left out. */
export function DigitsField({ label, unit, value, onChange, autoFocus = false }: DigitsFieldProps) {
  const id = useId()
  const [text, setText] = useState(value === undefined ? '' : String(value))
  return (
    <div className={styles.field}>
      <label htmlFor={id} className={styles.label}>
        {label}
      </label>
      <label htmlFor={id} className={styles.box}>
        <input
          {...noAutofillMarks}
          {...figureSelection}
          {...firstFocus(autoFocus)}
          id={id}
          type="text"
          inputMode="numeric"
          style={{ width: `${Math.max(fewestDigits, text.length) + 0.2}ch` }}
          value={text}
          onChange={(event) => {
            const digits = event.target.value.replace(/[^0-9]/g, '')
            setText(digits)
            onChange(digits === '' ? undefined : Number(digits))
          }}
        />
        <span className={styles.unit} aria-hidden="true">
          {unit}
        </span>
      </label>
    </div>
  )
}
