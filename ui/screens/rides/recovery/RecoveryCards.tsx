import { formatClock } from '#core/words/durations.ts'
import {
  nearestOf,
  type RecoveryModel,
  type RecoveryPick,
  type RecoverySet,
  recoveryMarks,
  recoveryPicks,
} from '#platform/ride/analysis/heart-recovery.ts'
import { Surface } from '../../../kit/Surface.tsx'
import styles from './RecoveryCards.module.css'
import { RecoveryChart, type RecoverySeries } from './RecoveryChart.tsx'
import { formatRoundedUnit, formatSignedTenths } from './recovery-words.ts'

interface RecoveryCardsProps {
  readonly model: RecoveryModel
  readonly recovery: RecoveryPick
  readonly fatigue: RecoveryPick
  readonly onPick: (pick: RecoveryPick) => void
}

const activeColor = 'var(--heart)'
const otherColors = ['var(--text-quiet)', 'var(--text-soft)'] as const
/** Longer recoveries are marked as the longest that was shared. */
const longestUsual = 120

/** How the heart rate came down after each set, and what a later set cost more than an earlier one. */
export function RecoveryCards({ model, recovery, fatigue, onPick }: RecoveryCardsProps) {
  return (
    <div className={styles.cards}>
      <Recovery model={model} pick={recovery} onPick={onPick} />
      <Fatigue model={model} pick={fatigue} onPick={onPick} />
    </div>
  )
}

interface CardProps {
  readonly model: RecoveryModel
  readonly pick: RecoveryPick
  readonly onPick: (pick: RecoveryPick) => void
}

function Recovery({ model, pick, onPick }: CardProps) {
  const { sets, shared } = model
  const set = sets[pick.set]!
  const marks = recoveryMarks(model, pick.set)
  const markers = [...new Set([0, ...model.markers, ...marks])].toSorted((a, b) => a - b)
  const series = colored(
    sets.map((other, index) => ({
      label: `Set ${index + 1}`,
      isActive: index === pick.set,
      values: Array.from({ length: Math.min(shared, other.recovery) + 1 }, (_, second) =>
        difference(other.recoveryHr(second), other.baseline),
      ),
    })),
  )
  const pickTime = (time: number) => {
    const seconds = nearestOf(markers, time) ?? 0
    const reaches = (other: RecoverySet | undefined) => other !== undefined && other.recovery >= seconds
    const index = reaches(set) ? pick.set : sets.findIndex(reaches)
    if (index >= 0) onPick({ kind: 'recovery', set: index, seconds })
  }
  return (
    <Surface as="section" title={`Set ${pick.set + 1} recovery`}>
      <p className={styles.about}>Heart rate change from the end of each set</p>
      {model.markers.length === 0 ? (
        <p>Two recorded recoveries are needed for a comparison.</p>
      ) : (
        <>
          <RecoveryChart
            series={series}
            duration={shared}
            pick={pick}
            picks={recoveryPicks(model, pick.kind)}
            onPick={onPick}
            markers={markers}
            unit="bpm"
            onTime={pickTime}
          />
          <h3 className={styles.heading}>Recovery from set end</h3>
          <table className={styles.table}>
            <thead>
              <tr>
                <th scope="col">Time</th>
                <th scope="col">HR</th>
                <th scope="col">Drop</th>
              </tr>
            </thead>
            <tbody>
              {[0, ...marks].map((seconds) => (
                <tr
                  key={seconds}
                  data-picked={seconds === pick.seconds || undefined}
                  onPointerEnter={() => seconds > 0 && onPick({ ...pick, seconds })}
                >
                  <td>
                    {seconds > longestUsual && 'Max · '}
                    {seconds === 0 ? 'End of set' : formatClock(seconds)}
                  </td>
                  <td>{formatRoundedUnit(set.recoveryHr(seconds), 'bpm')}</td>
                  <td>{formatRoundedUnit(difference(set.baseline, set.recoveryHr(seconds)), 'bpm')}</td>
                </tr>
              ))}
            </tbody>
          </table>
        </>
      )}
    </Surface>
  )
}

function Fatigue({ model, pick, onPick }: CardProps) {
  const set = model.sets[pick.set]!
  const earlier = model.sets.slice(0, pick.set)
  const length = set.end - set.start
  const series = colored(
    earlier.map((other, index) => ({
      label: `Set ${pick.set + 1} vs. ${index + 1}`,
      isActive: index === pick.set - 1,
      values: set.beats.map((beats, second) => difference(beats, other.beats[second])),
    })),
  )
  const pickTime = (time: number) => {
    const boundary = set.boundaries.find((candidate) => candidate - set.start > time) ?? set.end
    onPick({ ...pick, seconds: boundary - set.start })
  }
  return (
    <Surface as="section" title="Accumulated fatigue">
      <p className={styles.about}>Cumulative heartbeat difference since set start</p>
      {earlier.length === 0 ? (
        <p>No earlier set to compare.</p>
      ) : (
        <>
          <RecoveryChart
            series={series}
            duration={length}
            pick={pick}
            picks={recoveryPicks(model, pick.kind)}
            onPick={onPick}
            markers={[0, length]}
            unit="beats"
            onTime={pickTime}
          />
          <h3 className={styles.heading}>
            Set {pick.set + 1} · 0:00–{formatClock(pick.seconds)}
          </h3>
          <table className={styles.table}>
            <thead>
              <tr>
                <th scope="col">Comparison</th>
                <th scope="col">Earlier beats</th>
                <th scope="col">Current beats</th>
                <th scope="col">Δ beats</th>
              </tr>
            </thead>
            <tbody>
              {series.map(({ label, values }, index) => {
                const change = values[pick.seconds]
                return (
                  <tr key={label}>
                    <td>{label}</td>
                    <td>{earlier[index]!.beats[pick.seconds]?.toFixed(1) ?? '—'}</td>
                    <td>{set.beats[pick.seconds]?.toFixed(1) ?? '—'}</td>
                    <td>{change === undefined ? '—' : formatSignedTenths(change)}</td>
                  </tr>
                )
              })}
            </tbody>
          </table>
        </>
      )}
    </Surface>
  )
}

/** The other series take the neutral colours in turn. */
function colored(series: readonly Omit<RecoverySeries, 'color'>[]): readonly RecoverySeries[] {
  let others = 0
  return series.map((one) => {
    if (one.isActive) return { ...one, color: activeColor }
    others += 1
    return { ...one, color: otherColors[(others - 1) % otherColors.length]! }
  })
}

function difference(value: number | undefined, from: number | undefined): number | undefined {
  return value === undefined || from === undefined ? undefined : value - from
}
