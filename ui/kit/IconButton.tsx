import type { ComponentProps } from 'react'
import { classes } from './classes.ts'
import styles from './IconButton.module.css'
import { pressUnless } from './press-unless.ts'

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
  onClick,
  ...rest
}: IconButtonProps) {
  return (
    <button
      {...rest}
      type={type}
      {...pressUnless(disabled, onClick)}
      aria-label={label}
      className={classes(styles.button, styles[size], styles[variant], className)}
    />
  )
}
