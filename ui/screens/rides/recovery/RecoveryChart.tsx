import type { KeyboardEvent, PointerEvent } from 'react'
import { clamp } from '#core/base/statistics.ts'
import { formatClock } from '#core/words/durations.ts'
import type { RecoveryPick } from '#platform/ride/analysis/heart-recovery.ts'
import { useElementWidth } from '../../../kit/hooks/use-element-width.ts'
import styles from './RecoveryChart.module.css'
import { formatSignedTenths } from './recovery-words.ts'

export interface RecoverySeries {
  readonly label: string
  readonly color: string
  readonly isActive: boolean
  /** One value for each second. */
  readonly values: readonly (number | undefined)[]
}

interface RecoveryChartProps {
  readonly series: readonly RecoverySeries[]
  readonly duration: number
  readonly pick: RecoveryPick
  /** What the arrow keys go through. */
  readonly picks: readonly RecoveryPick[]
  readonly onPick: (pick: RecoveryPick) => void
  readonly markers: readonly number[]
  readonly unit: 'bpm' | 'beats'
  readonly onTime: (seconds: number) => void
}

const height = 182
const plot = { left: 38, right: 30, bottom: 152, height: 129 }
const valueStep = 5
const labelHeight = 12
/** The lowest that a value may stand over the top line. */
const highestText = plot.bottom - plot.height + 4

const keys: Readonly<Record<string, (index: number, last: number) => number>> = {
  ArrowRight: (index) => index + 1,
  ArrowUp: (index) => index + 1,
  ArrowLeft: (index) => index - 1,
  ArrowDown: (index) => index - 1,
  Home: () => 0,
  End: (_, last) => last,
}

/** How a heart reading went, set by set, over the same stretch of time. */
export function RecoveryChart(props: RecoveryChartProps) {
  const { series, duration, pick, picks, markers, unit, onTime } = props
  const at = pick.seconds
  const [bottom, top] = valueRange(series)
  // drawn at its own size, so that words stay as large as everywhere
  const [measure, width] = useElementWidth<HTMLDivElement>()
  const plotWidth = Math.max(0, width - plot.left - plot.right)
  const x = (seconds: number) => plot.left + (plotWidth * seconds) / Math.max(1, duration)
  const y = (value: number) => plot.bottom - (plot.height * (value - bottom)) / (top - bottom)
  const ordered = series.toSorted((a, b) => Number(a.isActive) - Number(b.isActive))
  const active = series.find(({ isActive }) => isActive)
  const value = active?.values[at]
  const isZeroClear = [bottom, top].every((end) => end === 0 || Math.abs(y(end) - y(0)) > labelHeight)
  const grid = [...new Set([bottom, ...(bottom < 0 && top > 0 ? [0] : []), top])]

  const onPointerMove = (event: PointerEvent<SVGSVGElement>) => {
    const place = event.clientX - event.currentTarget.getBoundingClientRect().left
    onTime(clamp(((place - plot.left) / Math.max(1, plotWidth)) * duration, 0, duration))
  }
  const index = picks.findIndex(({ set, seconds }) => set === pick.set && seconds === pick.seconds)
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey || event.altKey) return
    const next = keys[event.key]?.(index, picks.length - 1)
    if (next === undefined) return
    event.preventDefault()
    const picked = picks[clamp(next, 0, picks.length - 1)]
    if (picked) props.onPick(picked)
  }
  const reading = value === undefined ? 'no reading' : `${formatSignedTenths(value)} ${unit}`
  return (
    <>
      <ul className={styles.legend}>
        {series.map(({ label, color }) => (
          <li key={label}>
            <span style={{ background: color }} />
            {label}
          </li>
        ))}
      </ul>
      <div
        ref={measure}
        role="slider"
        tabIndex={0}
        aria-label={`${unit} by elapsed time`}
        aria-valuemin={1}
        aria-valuemax={picks.length}
        aria-valuenow={index + 1}
        aria-valuetext={`Set ${pick.set + 1}, ${formatClock(at)}: ${reading}`}
        className={styles.reading}
        onKeyDown={onKeyDown}
      >
        <svg
          aria-hidden="true"
          width={width}
          height={height}
          className={styles.chart}
          onPointerMove={onPointerMove}
        >
          <text x="0" y="11">
            {unit}
          </text>
          <rect
            x={plot.left}
            y={plot.bottom - plot.height}
            width={x(at) - plot.left}
            height={plot.height}
            className={styles.past}
          />
          {grid.map((line) => (
            <g key={line}>
              <line
                x1={plot.left}
                x2={plot.left + plotWidth}
                y1={y(line)}
                y2={y(line)}
                className={styles.grid}
              />
              {(line !== 0 || isZeroClear) && (
                <text x={plot.left - 6} y={y(line) + 4} textAnchor="end">
                  {line}
                </text>
              )}
            </g>
          ))}
          {ordered.map(({ label, color, isActive, values }) => (
            <path
              key={label}
              d={linePath(values, duration, x, y)}
              stroke={color}
              className={isActive ? styles.active : styles.line}
            />
          ))}
          {unit === 'bpm' &&
            active &&
            markers.map((marker) => {
              const reading = active.values[marker]
              if (marker === at || reading === undefined) return null
              return <circle key={marker} cx={x(marker)} cy={y(reading)} r="2.5" fill={active.color} />
            })}
          <line
            x1={x(at)}
            x2={x(at)}
            y1={plot.bottom - plot.height}
            y2={plot.bottom}
            className={styles.now}
          />
          {ordered.map(({ label, color, isActive, values }) => {
            const reading = values[at]
            if (reading === undefined) return null
            return <circle key={label} cx={x(at)} cy={y(reading)} r={isActive ? 4.5 : 3} fill={color} />
          })}
          {value !== undefined && (
            <text
              x={x(at)}
              y={Math.max(highestText, y(value) - 9)}
              textAnchor={x(at) > width / 2 ? 'end' : 'start'}
              className={styles.value}
            >
              {formatSignedTenths(value)} {unit}
            </text>
          )}
          {markers.map((marker) => (
            <text key={marker} x={x(marker)} y={plot.bottom + 18} textAnchor="middle">
              {formatClock(marker)}
            </text>
          ))}
        </svg>
      </div>
    </>
  )
}

/** In whole steps, around zero. */
function valueRange(series: readonly RecoverySeries[]): readonly [bottom: number, top: number] {
  let [lowest, highest] = [0, 0]
  for (const { values } of series) {
    for (const value of values) {
      if (value === undefined) continue
      lowest = Math.min(lowest, value)
      highest = Math.max(highest, value)
    }
  }
  const bottom = Math.floor(lowest / valueStep) * valueStep || 0
  const top = Math.ceil(highest / valueStep) * valueStep || 0
  return [bottom, top === bottom ? top + valueStep : top]
}

/** Broken where a value is missing. */
function linePath(
  values: readonly (number | undefined)[],
  duration: number,
  x: (seconds: number) => number,
  y: (value: number) => number,
): string {
  return values
    .slice(0, duration + 1)
    .map((value, second) => {
      if (value === undefined) return ''
      const isOn = second > 0 && values[second - 1] !== undefined
      return `${isOn ? 'L' : 'M'} ${x(second).toFixed(1)} ${y(value).toFixed(1)}`
    })
    .filter(Boolean)
    .join(' ')
}
