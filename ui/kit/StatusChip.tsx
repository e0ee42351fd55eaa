import type { ComponentProps, ReactNode } from 'react'
import { classes } from './classes.ts'
import styles from './StatusChip.module.css'

export type StatusTone = 'settled' | 'working' | 'quiet' | 'problem'

const marks: Readonly<Record<StatusTone, string>> = {
  settled: '✓',
  working: '◌',
  quiet: '○',
  problem: '✕',
}

interface StatusChipProps extends ComponentProps<'span'> {
  readonly tone: StatusTone
  readonly glyph?: 'mark' | 'dot'
  readonly mark?: ReactNode
  /** Without the chip's ground. */
  readonly bare?: boolean
}

export function StatusChip({
  tone,
  glyph = 'mark',
  mark = marks[tone],
  bare = false,
  className,
  children,
  ...rest
}: StatusChipProps) {
  return (
    <span {...rest} className={classes(styles.chip, styles[tone], bare && styles.bare, className)}>
      {glyph === 'dot' ? (
        <span className={styles.dot} aria-hidden="true" />
      ) : (
        <span className={styles.mark} aria-hidden="true">
          {mark}
        </span>
      )}
      {children}
    </span>
  )
}
