import { type CSSProperties, type ReactNode, useState } from 'react'
import { observable } from '#core/base/observable-value.ts'
import { ChartCard, type ChartCardProps } from './ChartCard.tsx'
import { chartDayLabel } from './chart-day-label.ts'
import { type ChartScale, type ChartTick, chartScale, type Domain, mostSingleDays } from './chart-scale.ts'
import { NightsPlot, type ReadDays } from './NightsPlot.tsx'
import styles from './Plot.module.css'
import { type OpenedMark, type OpenRide, RideMarks } from './RideMarks.tsx'

interface NightsChartProps
  extends ReadDays,
    Pick<ChartCardProps, 'subtitle' | 'tone' | 'height' | 'wide' | 'legend' | 'note'> {
  readonly domain: Domain
  readonly ticks: readonly ChartTick[]
  /** The drawing, spoken. */
  readonly summary: string
  readonly draw: (scale: ChartScale) => ReactNode
  /** Labels over the drawing. */
  readonly overlay?: ((scale: ChartScale) => ReactNode) | undefined
  /** `off` for a chart of days rather than nights. */
  readonly rides?: 'marks' | 'off'
  readonly rows?: readonly ChartRow[] | undefined
  readonly onOpenRide?: OpenRide | undefined
  readonly points?: boolean
}

/** A row of marks under the days. */
export interface ChartRow {
  readonly label: string
  readonly mark: (index: number) => CSSProperties | undefined
}

export function NightsChart(props: NightsChartProps) {
  const { title, days, domain, ticks, rides = 'marks', rows = [], points, onOpenRide } = props
  const { wide = days.length > mostSingleDays } = props
  const scale = chartScale(days.length, domain, points)
  const [openedMark] = useState(() => observable<OpenedMark | undefined>(undefined))
  const hasRides = days.some(({ ride }) => ride)
  return (
    <ChartCard
      {...props}
      wide={wide}
      gutter={ticks.map(({ value, label }) => ({ at: scale.bottom(value), label }))}
      plot={
        <NightsPlot
          title={title}
          days={days}
          scale={scale}
          isOfNights={rides === 'marks'}
          readout={props.readout}
          hasNight={props.hasNight}
          openedMark={openedMark}
          opensRides={rides === 'off' && onOpenRide !== undefined}
        >
          <svg
            viewBox={`0 0 ${scale.count} 100`}
            preserveAspectRatio="none"
            role="img"
            aria-label={props.summary}
          >
            {ticks.map(({ value }) => (
              <line
                key={value}
                className={styles.grid}
                x1={0}
                x2={scale.count}
                y1={scale.y(value)}
                y2={scale.y(value)}
              />
            ))}
            <line className={styles.axis} x1={0} x2={scale.count} y1={100} y2={100} />
            {props.draw(scale)}
          </svg>
          {props.overlay && <div className={styles.over}>{props.overlay(scale)}</div>}
        </NightsPlot>
      }
      under={
        <>
          {hasRides && (
            <RideMarks
              days={days}
              scale={scale}
              openedMark={openedMark}
              onOpenRide={onOpenRide}
              bare={rides === 'off'}
            />
          )}
          <DayLabels days={days} scale={scale} />
          {rows.map((row) => (
            <div key={row.label} className={styles.row}>
              <span className={styles.rowLabel}>{row.label}</span>
              {days.map(({ day }, index) => {
                const mark = row.mark(index)
                const width = (scale.barWidth / scale.count) * 100
                return (
                  mark && (
                    <span
                      key={day}
                      className={styles.rowMark}
                      style={{ left: `${scale.left(index)}%`, width: `${width}%`, ...mark }}
                    />
                  )
                )
              })}
            </div>
          ))}
        </>
      }
    />
  )
}

function DayLabels({ days, scale }: Pick<NightsChartProps, 'days'> & { readonly scale: ChartScale }) {
  return (
    <div className={styles.days} aria-hidden="true">
      {days.map(({ day, upcoming }, index) => {
        const label = chartDayLabel(days, index)
        return (
          label && (
            <span
              key={day}
              style={{ left: `${scale.left(index)}%` }}
              data-today={upcoming || undefined}
              data-last={scale.isAtEnd(index) || undefined}
            >
              {label}
            </span>
          )
        )
      })}
    </div>
  )
}
