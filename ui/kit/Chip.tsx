import type { ReactNode } from 'react'
import styles from './Chip.module.css'
import { classes } from './classes.ts'

export interface ChipProps {
  readonly tone?: 'neutral' | 'muted' | 'solid' | 'dashed' | undefined
  readonly size?: 'small' | 'large'
  /** In full, where there may be too little room for it. */
  readonly title?: string | undefined
  readonly children: ReactNode
}

export function Chip({ tone = 'neutral', size = 'small', title, children }: ChipProps) {
  return (
    <span title={title} className={classes(styles.chip, styles[tone], styles[size])}>
      {children}
    </span>
  )
}
