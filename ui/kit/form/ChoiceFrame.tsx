import { type ComponentProps, type ReactNode, useId } from 'react'
import { classes } from '../classes.ts'
import styles from './Choice.module.css'

export interface ChoiceOption<Value extends string> {
  readonly value: Value
  readonly label: ReactNode
  /** A quieter word on it. */
  readonly hint?: string | undefined
}

export interface ChoiceProps<Value extends string> {
  /** Stands with the choice; without one, an `aria-label` or `aria-labelledby` names it. */
  readonly label?: ReactNode
  readonly hint?: ReactNode
  readonly options: readonly ChoiceOption<Value>[]
  /** Nothing while none is chosen. */
  readonly value: Value | undefined
  readonly onChange: (value: Value) => void
  readonly disabled?: boolean | undefined
  /** The choice's name in usage records, beside the value that was chosen. */
  readonly track?: string
  readonly 'aria-label'?: string
  readonly 'aria-labelledby'?: string
  readonly 'aria-describedby'?: string
}

interface ChoiceFrameProps extends Omit<ComponentProps<'div'>, 'className'> {
  readonly look: 'segments' | 'pills' | 'answers' | 'scale' | 'chips' | 'list'
  readonly role: 'group' | 'radiogroup'
  readonly label?: ReactNode
  readonly hint?: ReactNode
}

/** The options of one choice, under its label where it has one. */
export function ChoiceFrame({ look, label, hint, ...group }: ChoiceFrameProps) {
  const id = useId()
  const options = classes(styles.options, styles[look])
  if (label === undefined) return <div {...group} className={options} />
  const names = { 'aria-labelledby': `${id}label`, 'aria-describedby': hint ? `${id}hint` : undefined }
  return (
    <div className={classes(styles.choice, styles[`${look}Frame`])}>
      <span id={`${id}label`} className={styles.label}>
        {label}
      </span>
      {hint && (
        <p id={`${id}hint`} className={styles.hint}>
          {hint}
        </p>
      )}
      <div {...group} {...names} className={options} />
    </div>
  )
}
