import { loadBarHeight } from './load-bar-height.ts'
import styles from './WeeklyLoadBars.module.css'

/** The load of a plan's weeks, beside one another. */
export function WeeklyLoadBars(props: {
  readonly weekLoad: readonly number[]
  /** The load that a full bar stands for. */
  readonly scaleLoad: number
}) {
  const { weekLoad, scaleLoad } = props
  const weeks = weekLoad.map((load, index) => `week ${index + 1} ${Math.round(load)}`).join(', ')
  return (
    <div
      className={styles.bars}
      role="img"
      aria-label={`Weekly load: ${weeks}, on a scale of ${Math.round(scaleLoad)}`}
    >
      {weekLoad.map((load, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a week is its place in the plan
        <span key={index} style={{ height: `${loadBarHeight(load, scaleLoad)}%` }} />
      ))}
    </div>
  )
}
