import { Fragment, type ReactNode } from 'react'
import { classes } from './classes.ts'
import styles from './FigureValue.module.css'
import { factParts } from './today/fact-parts.ts'

export interface FigureValueProps {
  /** The units in it, as in `1 h 30 min`, stand small beside their figures. */
  readonly value: string
  readonly unit?: string
  readonly label: ReactNode
  readonly size?: 'medium' | 'large'
}

/** One number over what it counts; an entry of a `dl`. */
export function FigureValue({ value, unit, label, size = 'medium' }: FigureValueProps) {
  return (
    <div className={classes(styles.figure, styles[size])}>
      <dt>{label}</dt>
      <dd>
        {factParts(value).map((part, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one value stand in a fixed order
          <Fragment key={index}>{part.unit ? <small>{part.text}</small> : part.text}</Fragment>
        ))}
        {unit && <small> {unit}</small>}
      </dd>
    </div>
  )
}
