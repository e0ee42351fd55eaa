import { type ComponentProps, type ReactNode, useId } from 'react'
import { classes } from '../classes.ts'
import { firstFocus } from '../dialog/first-focus.ts'
import styles from './TextArea.module.css'

interface TextAreaProps
  extends Pick<
    ComponentProps<'textarea'>,
    'rows' | 'maxLength' | 'placeholder' | 'readOnly' | 'disabled' | 'autoFocus'
  > {
  readonly label: ReactNode
  /** Beside the label, such as "Optional". */
  readonly aside?: ReactNode
  readonly hint?: ReactNode
  readonly value: string
  readonly onChange: (text: string) => void
}

/** A text of several lines. */
export function TextArea({ label, aside, hint, onChange, autoFocus = false, ...rest }: TextAreaProps) {
  const id = useId()
  return (
    <div className={styles.field}>
      <div className={styles.head}>
        <label htmlFor={id}>{label}</label>
        {aside && <span id={`${id}aside`}>{aside}</span>}
      </div>
      <textarea
        {...rest}
        {...firstFocus(autoFocus)}
        id={id}
        className={styles.box}
        aria-describedby={classes(Boolean(aside) && `${id}aside`, Boolean(hint) && `${id}hint`) || undefined}
        onChange={(event) => onChange(event.target.value)}
      />
      {hint && (
        <p id={`${id}hint`} className={styles.hint}>
          {hint}
        </p>
      )}
    </div>
  )
}
