import type { ReactNode } from 'react'
import { secondsOf } from '#core/training/rides/seconds-of.ts'
import { formatClock } from '#core/words/durations.ts'
import styles from './TimeBars.module.css'

interface TimeBarRow {
  readonly key: string | number
  readonly name: ReactNode
  readonly seconds: number
  readonly color: string
}

/** How a ride's time is shared out, one bar for each part of it. */
export function TimeBars(props: {
  readonly label: string
  readonly rows: readonly TimeBarRow[]
  /** What a full bar stands for: all rows together unless given. */
  readonly totalSeconds?: number | undefined
}) {
  const { label, rows } = props
  const total = props.totalSeconds ?? secondsOf(rows)
  const first = rows.findIndex(({ seconds }) => seconds > 0)
  const last = rows.findLastIndex(({ seconds }) => seconds > 0)
  return (
    <ol className={styles.bars} aria-label={label}>
      {rows.map(({ key, name, seconds, color }, index) => (
        <li
          key={key}
          className={styles.row}
          data-narrow-off={(first >= 0 && (index < first || index > last)) || undefined}
        >
          <span className={styles.name}>{name}</span>
          <span className={styles.track} aria-hidden="true">
            <span
              className={styles.fill}
              style={{ width: `${shareOf(seconds, total)}%`, background: color }}
            />
          </span>
          <span className={styles.time}>{formatClock(seconds)}</span>
        </li>
      ))}
    </ol>
  )
}

function shareOf(seconds: number, total: number): number {
  return total > 0 ? Math.min(100, (seconds / total) * 100) : 0
}
