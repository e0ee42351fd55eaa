import { type CSSProperties, type ReactNode, useId } from 'react'
import { clamp } from '#core/base/statistics.ts'
import { classes } from './classes.ts'
import styles from './ProgressBar.module.css'

interface ProgressBarProps {
  /** Absent while nobody knows how far it is. */
  readonly value?: number
  readonly max?: number
  readonly label?: string
  readonly showLabel?: boolean
  readonly valueText?: string
  readonly decorative?: boolean
  readonly size?: 'md' | 'sm'
  readonly caption?: ReactNode
  readonly captionEnd?: ReactNode
  readonly className?: string
  readonly style?: CSSProperties
}

export function ProgressBar({
  value,
  max = 1,
  label,
  showLabel = false,
  valueText,
  decorative = false,
  size = 'md',
  caption,
  captionEnd,
  className,
  style,
}: ProgressBarProps) {
  const labelId = useId()
  const labelShown = showLabel && label !== undefined
  const fraction = value === undefined || max <= 0 ? 0 : clamp(value / max, 0, 1)
  const spoken = {
    role: 'progressbar',
    ...(labelShown ? { 'aria-labelledby': labelId } : { 'aria-label': label }),
    ...(value === undefined
      ? {}
      : { 'aria-valuemin': 0, 'aria-valuemax': max, 'aria-valuenow': value, 'aria-valuetext': valueText }),
  }
  return (
    <div className={classes(styles.progress, className)} style={style}>
      {labelShown && (
        <span id={labelId} className={styles.label}>
          {label}
        </span>
      )}
      <div
        className={classes(styles.track, styles[size])}
        {...(decorative ? { 'aria-hidden': true } : spoken)}
      >
        <div
          className={classes(styles.fill, value === undefined && styles.moving)}
          style={value === undefined ? undefined : { width: `${fraction * 100}%` }}
        />
      </div>
      {(caption || captionEnd) && (
        <div className={styles.captions}>
          <span>{caption}</span>
          <span>{captionEnd}</span>
        </div>
      )}
    </div>
  )
}
