import { type CSSProperties, useId } from 'react'
import { addDays, type Day } from '#core/base/days.ts'
import { daysOffThatCount } from '#core/training/ftp/history-estimate.ts'
import { classes } from '../../../kit/classes.ts'
import { useElementWidth } from '../../../kit/hooks/use-element-width.ts'
import { useTween } from '../../../kit/hooks/use-tween.ts'
import styles from './FtpRangePlot.module.css'
import { monthTicks } from './month-ticks.ts'
import {
  glowStops,
  plot,
  type RangeAxes,
  type RangeEvidence,
  rangeAxes,
  rangePlaces,
  rangeSteps,
} from './range-plot.ts'

interface FtpRangePlotProps extends RangeEvidence {
  /** Why the efforts in the shade don't count. */
  readonly leftOut: string
  readonly step: number
  readonly today: Day
  readonly animate: boolean
}

const heightPx = 240
const lightUpSeconds = 2.4
const shadeWithWords = 110
const dotRadius = 3.5

export function FtpRangePlot({ readings, ftp, leftOut, step, today, animate }: FtpRangePlotProps) {
  const id = useId()
  const [element, widthPx] = useElementWidth<HTMLDivElement>()
  const evidence = { readings, ftp }
  const axes = useMovingAxes(rangeAxes(evidence, step, today), animate)
  // the drawing is as wide at any size, so what is to keep its size grows as it shrinks
  const unit = widthPx > 0 ? plot.width / widthPx : 1
  const height = widthPx > 0 ? heightPx * unit : 200
  const { x, y, base } = rangePlaces(axes, height)
  // a little before the day, whose effort counts
  const edge = Math.max(plot.left, x(ftp.history.from) - 2 * dotRadius * unit)
  const isShaded = step !== rangeSteps.hardOnly && edge > plot.left

  return (
    <div ref={element} className={styles.plot} style={{ height: heightPx }}>
      <svg
        viewBox={`0 0 ${plot.width} ${height}`}
        aria-hidden="true"
        style={{ '--unit': `${unit}px` } as CSSProperties}
      >
        <clipPath id={`${id}plot`}>
          <rect x={plot.left} y={plot.top} width={plot.right - plot.left} height={base - plot.top} />
        </clipPath>
        {[axes.bottom, axes.top].map((watts, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lower and the upper line
          <g key={index}>
            <line className={styles.grid} x1={plot.left} x2={plot.right} y1={y(watts)} y2={y(watts)} />
            <text className={styles.watts} x={plot.left - 8 * unit} y={y(watts)}>
              {Math.round(watts)}
            </text>
          </g>
        ))}
        {monthTicks(axes.start, addDays(axes.start, Math.floor(axes.span))).map(({ day, label }) => (
          <g key={day}>
            <line className={styles.grid} x1={x(day)} x2={x(day)} y1={base} y2={base + 4 * unit} />
            {label && (
              <text className={styles.month} x={x(day)} y={base + 18 * unit}>
                {label}
              </text>
            )}
          </g>
        ))}
        <g clipPath={`url(#${id}plot)`}>
          {step === rangeSteps.rangeNow && <Bands ftp={ftp} edge={edge} x={x} y={y} unit={unit} />}
          {readings.map((reading) => {
            const left = x(reading.localDate)
            const lightsUp = animate && reading.hard && step === rangeSteps.hardOnly
            const delay = ((left - plot.left) / (plot.right - plot.left)) * lightUpSeconds
            return (
              <circle
                key={reading.rideId}
                className={classes(reading.hard ? styles.hard : styles.other, lightsUp && styles.lightUp)}
                cx={left}
                cy={y(reading.watts)}
                r={dotRadius * unit}
                {...(lightsUp ? { style: { animationDelay: `${delay}s` } } : {})}
              />
            )
          })}
          {isShaded && (
            <>
              <rect
                className={styles.shade}
                x={plot.left}
                y={plot.top}
                width={edge - plot.left}
                height={base - plot.top}
              />
              <line className={styles.edge} x1={edge} x2={edge} y1={plot.top} y2={base} />
            </>
          )}
        </g>
        {isShaded && edge - plot.left > shadeWithWords * unit && (
          <text className={styles.old} x={edge - 8 * unit} y={plot.top + 16 * unit}>
            {leftOut}
          </text>
        )}
      </svg>
    </div>
  )
}

/** The range from the efforts; after a break it ends with them, and a lower one goes on from there. */
function Bands({
  ftp: { history, now, daysOff },
  edge,
  x,
  y,
  unit,
}: Pick<FtpRangePlotProps, 'ftp'> & {
  readonly edge: number
  readonly x: (day: Day) => number
  readonly y: (watts: number) => number
  readonly unit: number
}) {
  const id = useId()
  const hasBreak = daysOff > daysOffThatCount
  const newest = x(history.newest.localDate)
  const band = (
    { low, high }: { readonly low: number; readonly high: number },
    from: number,
    to: number,
  ) => ({
    x: from,
    y: y(high),
    width: Math.max(0, to - from),
    height: Math.max(2, y(low) - y(high)),
  })
  return (
    <>
      <defs>
        <linearGradient id={`${id}glow`} x1="0" y1="0" x2="0" y2="1">
          {glowStops(hasBreak ? now : history).map(({ offset, opacity }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: always the same five, from top to bottom
            <stop key={index} className={styles.glow} offset={offset} stopOpacity={opacity} />
          ))}
        </linearGradient>
        <pattern
          id={`${id}hatch`}
          width={6 * unit}
          height={6 * unit}
          patternUnits="userSpaceOnUse"
          patternTransform="rotate(45)"
        >
          <line className={styles.hatch} x1="0" x2="0" y1="0" y2={6 * unit} />
        </pattern>
      </defs>
      {hasBreak ? (
        <>
          <rect className={styles.band} {...band(history, edge, newest)} fill={`url(#${id}hatch)`} />
          <rect className={styles.band} {...band(now, newest, plot.right)} fill={`url(#${id}glow)`} />
        </>
      ) : (
        <rect className={styles.band} {...band(history, edge, plot.right)} fill={`url(#${id}glow)`} />
      )}
    </>
  )
}

function useMovingAxes(target: RangeAxes, animate: boolean): RangeAxes {
  const bottom = useTween(target.bottom)
  const top = useTween(target.top)
  const span = useTween(target.span)
  return animate ? { start: target.start, bottom, top, span } : target
}
