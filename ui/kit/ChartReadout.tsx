import type { ComponentProps } from 'react'
import styles from './ChartReadout.module.css'
import { classes } from './classes.ts'

interface ChartReadoutProps extends Omit<ComponentProps<'div'>, 'style'> {
  /** The place that is read, in percent of the chart's width. */
  readonly left: number
}

/** What a chart says of the place that is pointed at. */
export function ChartReadout({ left, className, ...box }: ChartReadoutProps) {
  return (
    <div
      {...box}
      className={classes(styles.readout, className)}
      data-flipped={left > 50 || undefined}
      style={{ left: `${left}%` }}
    />
  )
}
