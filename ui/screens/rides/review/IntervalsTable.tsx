import { useState } from 'react'
import { formatClock } from '#core/words/durations.ts'
import { zoneName } from '#core/words/zones.ts'
import type { StepSummary } from '#platform/ride/analysis/step-summaries.ts'
import { ButtonChoice } from '../../../kit/form/ButtonChoice.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { ZoneDot } from '../../../parts/marks/ZoneDot.tsx'
import { NoValue } from '../NoValue.tsx'
import styles from './IntervalsTable.module.css'
import { intervalsTitle } from './intervals-title.ts'

const views = [
  { value: 'work', label: 'Work' },
  { value: 'all', label: 'All steps' },
] as const
/** Below this share of its target a step was not quite ridden. */
const fullShare = 0.95

/** The steps of a workout as they were ridden. */
export function IntervalsTable(props: {
  readonly intervals: readonly StepSummary[]
  readonly ftpWatts: number
}) {
  const { intervals, ftpWatts } = props
  const work = intervals.filter((interval) => interval.work)
  const [chosen, choose] = useState<'work' | 'all'>('work')
  const view = work.length > 0 ? chosen : 'all'
  const has = {
    cadence: intervals.some(({ avgCadenceRpm }) => avgCadenceRpm !== undefined),
    heartRate: intervals.some(({ avgHeartRateBpm }) => avgHeartRateBpm !== undefined),
  }
  return (
    <Surface
      as="section"
      padding="none"
      className={styles.panel}
      title={intervalsTitle(work, ftpWatts)}
      titleAside={
        work.length > 0 && (
          <ButtonChoice aria-label="Steps to show" value={view} options={views} onChange={choose} />
        )
      }
    >
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a table that is too wide has to scroll by keyboard too */}
      <section className={styles.scroller} aria-label="Intervals" tabIndex={0}>
        <table className={styles.table} aria-label="Intervals">
          <thead>
            <tr>
              <th scope="col">#</th>
              <th scope="col" className={styles.wide}>
                Step
              </th>
              <th scope="col" className={styles.wide}>
                Starts
              </th>
              <th scope="col" className={styles.wide}>
                Length
              </th>
              <th scope="col">Target</th>
              <th scope="col">
                <span className={styles.wideWord}>Average</span>
                <span className={styles.narrowWord}>Avg</span>
              </th>
              <th scope="col">Of target</th>
              <th scope="col" className={styles.wide}>
                Max
              </th>
              {has.cadence && (
                <th scope="col" className={styles.wide}>
                  Cadence
                </th>
              )}
              {has.heartRate && (
                <th scope="col" className={styles.wide}>
                  HR
                </th>
              )}
            </tr>
          </thead>
          <tbody>
            {(view === 'work' ? work : intervals).map((interval, index) => (
              <Row
                key={`${interval.stepIndex} ${interval.startSeconds}`}
                interval={interval}
                number={index + 1}
                has={has}
              />
            ))}
          </tbody>
        </table>
      </section>
      {view === 'work' && (
        <p className={styles.note}>
          With Work, you see only the steps at 90% of FTP or more, without the warm-up, recoveries and
          cool-down.
        </p>
      )}
    </Surface>
  )
}

function Row(props: {
  readonly interval: StepSummary
  readonly number: number
  readonly has: { readonly cadence: boolean; readonly heartRate: boolean }
}) {
  const { interval, number, has } = props
  const { zone, targetWatts, avgPowerWatts, ofTarget } = interval
  return (
    <tr>
      <td className={styles.quiet}>{number}</td>
      <td className={styles.wide}>
        {zone ? (
          <>
            <ZoneDot zone={zone} /> {zoneName(zone)}
          </>
        ) : targetWatts === undefined ? (
          'Free'
        ) : (
          <NoValue />
        )}
      </td>
      <td className={styles.quietWide}>{formatClock(interval.startSeconds)}</td>
      <td className={styles.wide}>{formatClock(interval.seconds)}</td>
      <td className={styles.quiet}>{targetWatts === undefined ? <NoValue /> : `${targetWatts} W`}</td>
      <td className={styles.average}>{avgPowerWatts === undefined ? <NoValue /> : `${avgPowerWatts} W`}</td>
      <td>{ofTarget === undefined ? <NoValue /> : <OfTarget share={ofTarget} />}</td>
      <td className={styles.quietWide}>{interval.maxPowerWatts ?? <NoValue />}</td>
      {has.cadence && <td className={styles.quietWide}>{interval.avgCadenceRpm ?? <NoValue />}</td>}
      {has.heartRate && <td className={styles.quietWide}>{interval.avgHeartRateBpm ?? <NoValue />}</td>}
    </tr>
  )
}

function OfTarget({ share }: { readonly share: number }) {
  const pct = Math.round(share * 100)
  return (
    <span className={styles.share}>
      <span className={styles.track} aria-hidden="true">
        <span data-short={share < fullShare || undefined} style={{ width: `${Math.min(100, pct)}%` }} />
      </span>
      {pct}%
    </span>
  )
}
