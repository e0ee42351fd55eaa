import type { ReactNode } from 'react'
import styles from './Chip.module.css'
import { classes } from './classes.ts'

export interface ChipProps {
  readonly tone?: 'neutral' | 'muted' | 'solid' | 'dashed' | undefined
  readonly size?: 'small' | 'large'
  readonly children: ReactNode
}

export function Chip({ tone = 'neutral', size = 'small', children }: ChipProps) {
  return <span className={classes(styles.chip, styles[tone], styles[size])}>{children}</span>
}
