import type { CSSProperties } from 'react'
import { clamp } from '#core/base/statistics.ts'
import { formatClock } from '#core/words/durations.ts'
import type { RecoveryModel, RecoveryPick, RecoverySet } from '#platform/ride/analysis/heart-recovery.ts'
import type { InspectedLane } from '../../../parts/figures/index.ts'
import styles from './RecoveryBands.module.css'
import { formatRoundedUnit } from './recovery-words.ts'

interface RecoveryBandsProps extends InspectedLane {
  readonly model: RecoveryModel
  readonly pick: RecoveryPick
}

/** What is compared, laid over a lane of the ride's graph. */
export function RecoveryBands({ model, pick, duration, scale }: RecoveryBandsProps) {
  const { kind, seconds } = pick
  const share = (value: number) => `${(value / Math.max(1, duration)) * 100}%`
  return model.sets.map((set, index) => {
    if (!isCompared(set, index, pick)) return null
    const start = kind === 'fatigue' ? set.start : set.end
    const isActive = index === pick.set
    const style: CSSProperties = { left: share(start), width: share(seconds) }
    return (
      <div key={set.start} className={styles.band} data-active={isActive || undefined} style={style}>
        {scale && (
          <>
            <span className={styles.caption}>
              {isActive && kind === 'recovery' && `${formatClock(seconds)} · `}
              {readingOf(set, pick)}
            </span>
            {kind === 'recovery' &&
              [set.baseline, set.recoveryHr(seconds)].map((bpm, end) => {
                if (bpm === undefined) return null
                const top = clamp((100 * (scale.max - bpm)) / (scale.max - scale.min), 0, 100)
                // biome-ignore lint/suspicious/noArrayIndexKey: where it began, and where it came to
                return <span key={end} className={styles.level} style={{ top: `${top}%` }} />
              })}
          </>
        )}
      </div>
    )
  })
}

function isCompared(set: RecoverySet, index: number, { kind, set: picked, seconds }: RecoveryPick): boolean {
  if (kind === 'fatigue') return index <= picked && set.end - set.start >= seconds
  return seconds > 0 && set.recovery >= seconds
}

function readingOf(set: RecoverySet, { kind, seconds }: RecoveryPick): string {
  if (kind === 'fatigue') return formatRoundedUnit(set.beats[seconds], 'beats')
  const bpm = set.recoveryHr(seconds)
  return formatRoundedUnit(
    bpm === undefined || set.baseline === undefined ? undefined : bpm - set.baseline,
    'bpm',
  )
}
