import type { ComponentProps } from 'react'
import styles from './Button.module.css'
import { classes } from './classes.ts'
import { firstFocus } from './dialog/first-focus.ts'
import { pressUnless } from './press-unless.ts'
import { Spinner } from './Spinner.tsx'

export type ButtonVariant =
  | 'primary'
  /** In the colour of the `--brand` and `--on-brand` set around it. */
  | 'brand'
  | 'secondary'
  | 'ghost'
  | 'danger'
  | 'dangerOutline'
  | 'amber'
  /** On a zone's colour. */
  | 'onAccent'
  | 'outline'
  | 'raised'

export type ButtonSize = 'medium' | 'large' | 'bike' | 'ride' | 'dialog'

export interface ButtonProps extends ComponentProps<'button'> {
  readonly variant?: ButtonVariant | undefined
  readonly size?: ButtonSize | undefined
  readonly loading?: boolean
  /** For one without a ground of its own: its words line up with the text at this edge. */
  readonly flush?: 'start' | 'end'
}

export function Button({
  variant = 'secondary',
  size = 'medium',
  loading = false,
  flush,
  disabled = false,
  autoFocus = false,
  type = 'button',
  className,
  onClick,
  children,
  ...rest
}: ButtonProps) {
  return (
    <button
      {...rest}
      {...firstFocus(autoFocus)}
      type={type}
      className={classes(styles.button, styles[variant], styles[size], flush && styles[flush], className)}
      {...pressUnless(disabled || loading, onClick)}
      aria-busy={loading || undefined}
    >
      {loading && <Spinner />}
      {children}
    </button>
  )
}
