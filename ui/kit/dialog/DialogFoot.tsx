import type { ReactNode } from 'react'
import { classes } from '../classes.ts'
import styles from './DialogFoot.module.css'

/** Stays in view at the bottom of a long dialog while the rest scrolls under it. The last of its siblings. */
export function DialogFoot(props: { readonly className?: string | undefined; readonly children: ReactNode }) {
  return (
    <footer className={classes(styles.foot, props.className)} data-dialog-foot>
      {props.children}
    </footer>
  )
}
