import { VisuallyHidden } from '../../kit/VisuallyHidden.tsx'
import styles from './TodayBoard.module.css'
import { WeekStripLoading } from './week/WeekStrip.tsx'

/** Keeps the room of the day's card, the week and the tiles. */
export function TodayLoading() {
  return (
    <div className={styles.board} aria-busy="true">
      <div className={styles.cardSpace}>
        <p role="status">
          <VisuallyHidden>Loading your training…</VisuallyHidden>
        </p>
      </div>
      <div className={styles.rail}>
        <WeekStripLoading />
        <div className={styles.tileSpace} />
      </div>
    </div>
  )
}
