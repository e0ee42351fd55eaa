import type { ReactNode } from 'react'
import { classes } from './classes.ts'
import { FigureText } from './FigureText.tsx'
import styles from './FigureValue.module.css'

interface FigureValueProps {
  /** The units in it, as in `1 h 30 min`, stand small beside their figures. */
  readonly value: string
  readonly unit?: string
  readonly label: ReactNode
  readonly size?: 'medium' | 'large'
  /** A button that belongs to the number. */
  readonly beside?: ReactNode
}

/** One number over what it counts; an entry of a `dl`. */
export function FigureValue({ value, unit, label, size = 'medium', beside }: FigureValueProps) {
  const figure = (
    <>
      <FigureText value={value} />
      {unit && <small> {unit}</small>}
    </>
  )
  return (
    <div className={classes(styles.figure, styles[size])}>
      <dt>{label}</dt>
      <dd>
        {beside ? (
          <span className={styles.line}>
            <span>{figure}</span>
            {beside}
          </span>
        ) : (
          figure
        )}
      </dd>
    </div>
  )
}
