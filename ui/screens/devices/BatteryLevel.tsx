import { clamp } from '#core/base/statistics.ts'
import { classes } from '../../kit/classes.ts'
import styles from './BatteryLevel.module.css'

const lowPercent = 20

export function BatteryLevel({ percent }: { readonly percent: number | undefined }) {
  if (percent === undefined) return null
  const level = clamp(Math.round(percent), 0, 100)
  const low = level <= lowPercent
  return (
    <span className={classes(styles.battery, low && styles.low)}>
      <span className={styles.glyph} aria-hidden="true">
        <span className={styles.charge} style={{ width: `${level}%` }} />
      </span>
      Battery {level}%{low && ' (low)'}
    </span>
  )
}
