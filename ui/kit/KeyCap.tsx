import type { ReactNode } from 'react'
import { classes } from './classes.ts'
import styles from './KeyCap.module.css'

interface KeyCapProps {
  readonly tone?: 'quiet' | 'accent'
  /** Read out too, where the key is not announced by the control it belongs to. */
  readonly readable?: boolean
  /** Shown on touch screens too. */
  readonly onTouch?: boolean
  readonly children: ReactNode
}

export function KeyCap({ tone = 'quiet', readable = false, onTouch = false, children }: KeyCapProps) {
  return (
    <kbd className={classes(styles.key, styles[tone], !onTouch && styles.keysOnly)} aria-hidden={!readable}>
      {children}
    </kbd>
  )
}
