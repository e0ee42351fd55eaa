import type { ComponentProps } from 'react'
import { classes } from './classes.ts'
import { useKeptFocus } from './hooks/use-kept-focus.ts'
import styles from './IconButton.module.css'

export interface IconButtonProps extends Omit<ComponentProps<'button'>, 'aria-label'> {
  readonly label: string
  readonly size?: 'sm' | 'md' | 'lg'
  readonly variant?: 'tonal' | 'ghost'
}

/** A round button that shows one glyph and carries its name for assistive technology. */
export function IconButton({
  label,
  size = 'md',
  variant = 'tonal',
  type = 'button',
  disabled = false,
  className,
  ref,
  ...rest
}: IconButtonProps) {
  const button = useKeptFocus(disabled, ref)
  return (
    <button
      {...rest}
      ref={button}
      type={type}
      disabled={disabled}
      aria-label={label}
      className={classes(styles.button, styles[size], styles[variant], className)}
    />
  )
}
