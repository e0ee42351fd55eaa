import type { ReactNode } from 'react'
import { classes } from './classes.ts'
import styles from './LoadingLine.module.css'

/** Says what is on its way, once that takes long enough to be noticed. */
export function LoadingLine(props: {
  readonly className?: string | undefined
  readonly children: ReactNode
}) {
  return (
    <p role="status" className={classes(styles.line, props.className)}>
      {props.children}
    </p>
  )
}
