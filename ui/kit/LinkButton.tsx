import type { ComponentProps } from 'react'
import { classes } from './classes.ts'
import styles from './LinkButton.module.css'
import { pressUnless } from './press-unless.ts'

export function LinkButton({
  type = 'button',
  disabled = false,
  className,
  onClick,
  ...rest
}: ComponentProps<'button'>) {
  return (
    <button
      {...rest}
      {...pressUnless(disabled, onClick)}
      type={type}
      className={classes(styles.link, className)}
    />
  )
}
