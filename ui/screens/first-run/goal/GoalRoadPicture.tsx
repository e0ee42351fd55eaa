import type { ReactNode } from 'react'
import { classes } from '../../../kit/classes.ts'
import styles from './GoalRoadPicture.module.css'

/** The way from today to what the rider trains for. */
export function GoalRoadPicture({ label = 'Your goal' }: { readonly label?: ReactNode }) {
  return (
    <div className={styles.picture}>
      <svg className={styles.road} viewBox="0 0 100 100" preserveAspectRatio="none" aria-hidden="true">
        <path className={styles.edge} />
        <path className={styles.ground} />
        <path className={styles.line} />
      </svg>
      <i className={styles.start} />
      <span className={classes(styles.label, styles.today)}>Today</span>
      <i className={styles.end} />
      <span className={classes(styles.label, styles.goal)}>{label}</span>
    </div>
  )
}
