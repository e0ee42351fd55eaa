import type { ReactNode } from 'react'
import { classes } from './classes.ts'
import styles from './LiveRegion.module.css'

/** Holds notices over the edge of the window and announces them politely. Only they take the pointer. */
export function LiveRegion(props: {
  readonly label: string
  readonly placement?: 'bottom' | 'top'
  readonly children?: ReactNode
}) {
  return (
    <div
      role="status"
      aria-label={props.label}
      className={classes(styles.region, styles[props.placement ?? 'bottom'])}
    >
      {props.children}
    </div>
  )
}
