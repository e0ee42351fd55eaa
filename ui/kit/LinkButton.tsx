import type { ComponentProps } from 'react'
import { classes } from './classes.ts'
import styles from './LinkButton.module.css'

export function LinkButton({ type = 'button', className, ...rest }: ComponentProps<'button'>) {
  return <button {...rest} type={type} className={classes(styles.link, className)} />
}
