import type { ComponentProps } from 'react'
import { classes } from './classes.ts'
import styles from './LinkButton.module.css'

export function LinkButton({ type = 'button', className, ...rest }: ComponentProps<'button'>) {
  // biome-ignore lint/a11y/useButtonType: the type is one of the inputs
  return <button {...rest} type={type} className={classes(styles.link, className)} />
}
