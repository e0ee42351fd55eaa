import { type ReactNode, useState } from 'react'
import { clamp } from '#core/base/statistics.ts'
import { formatClock, formatRideMinutes } from '#core/words/durations.ts'
import { useElementWidth } from '../../kit/hooks/use-element-width.ts'
import styles from './GraphFrame.module.css'
import { timeTicks } from './time-ticks.ts'

interface LegendEntry {
  readonly label: string
  readonly color: string
  /** Drawn as a block instead of a line. */
  readonly isArea?: boolean
}

interface GraphFrameProps {
  /** Seconds from the left edge to the right. */
  readonly duration: number
  readonly legend: readonly LegendEntry[]
  readonly legendAction?: ReactNode
  /** What was read at a second, one text for each reading. */
  readonly readAt: (second: number) => readonly string[]
  /** Told of the second under the pointer. */
  readonly onInspect?: ((second: number) => void) | undefined
  /** Draws the lanes, which share the width. */
  readonly children: (width: number) => ReactNode
}

/** What the graphs of a finished ride share: a legend, a time scale, and a way to read any second. */
export function GraphFrame({ duration, legend, legendAction, readAt, onInspect, children }: GraphFrameProps) {
  const [measure, width] = useElementWidth<HTMLDivElement>()
  const [second, setSecond] = useState(0)
  const [isReading, setIsReading] = useState(false)
  const readings = readAt(second)
  return (
    <div className={styles.frame}>
      <div className={styles.head}>
        {isReading ? (
          <p className={styles.readings}>
            <b>{formatClock(second)}</b>
            {readings.map((reading) => (
              <span key={reading}>{reading}</span>
            ))}
          </p>
        ) : (
          <ul className={styles.legend}>
            {legend.map(({ label, color, isArea }) => (
              <li key={label}>
                <span className={styles.mark} data-area={isArea} style={{ background: color }} />
                {label}
              </li>
            ))}
          </ul>
        )}
        {legendAction}
      </div>
      <div ref={measure} className={styles.lanes}>
        {width > 0 && children(width)}
        {isReading && (
          <span className={styles.cursor} style={{ left: `${(second / Math.max(1, duration)) * 100}%` }} />
        )}
        {/* a slider brings press and hold, the arrow keys and a spoken value with it */}
        <input
          type="range"
          className={styles.reader}
          aria-label="Read a second"
          aria-valuetext={[formatClock(second), ...readings].join(', ')}
          min={0}
          max={Math.max(0, duration - 1)}
          value={second}
          onChange={(event) => setSecond(Number(event.target.value))}
          onPointerDown={() => setIsReading(true)}
          onPointerUp={() => setIsReading(false)}
          onPointerCancel={() => setIsReading(false)}
          onKeyDown={() => setIsReading(true)}
          onBlur={() => setIsReading(false)}
          onPointerMove={
            onInspect &&
            ((event) => {
              const { left, width: across } = event.currentTarget.getBoundingClientRect()
              const share = clamp((event.clientX - left) / across, 0, 1)
              onInspect(Math.min(duration - 1, Math.floor(share * duration)))
            })
          }
        />
      </div>
      <div className={styles.axis} aria-hidden="true">
        {timeTicks(duration).map((minute) => (
          <span key={minute} style={{ left: `${((minute * 60) / duration) * 100}%` }}>
            {formatRideMinutes(minute)}
          </span>
        ))}
      </div>
    </div>
  )
}
