import { type PointerEvent, type ReactNode, useState } from 'react'
import { instantOf } from '#core/base/days.ts'
import { clamp } from '#core/base/statistics.ts'
import { formatClockTime } from '#core/words/measures.ts'
import { useUnits } from '../../../parts/services/use-units.ts'
import { ChartCard, type ChartCardProps } from '../charts/ChartCard.tsx'
import { Readout } from '../charts/NightsPlot.tsx'
import plot from '../charts/Plot.module.css'
import { hourLabel } from '../charts/SleepTimingChart.tsx'
import { type NightSpan, shareOf } from './night-span.ts'

interface NightChartProps
  extends Pick<ChartCardProps, 'title' | 'subtitle' | 'tone' | 'height' | 'gutter' | 'legend' | 'note'> {
  readonly span: NightSpan
  /** The drawing, spoken. */
  readonly summary: string
  /** Into a box 1000 wide and 100 high. */
  readonly children: ReactNode
  readonly readout: (at: number) => string
}

export const chartWidth = 1000

/** A chart of one night, by the hours. */
export function NightChart(props: NightChartProps) {
  const { span, summary, children, readout } = props
  return (
    <ChartCard
      {...props}
      wide
      plot={
        <Plot span={span} readout={readout}>
          <svg viewBox={`0 0 ${chartWidth} 100`} preserveAspectRatio="none" role="img" aria-label={summary}>
            {children}
          </svg>
        </Plot>
      }
      under={<Hours span={span} />}
    />
  )
}

function Plot(props: Pick<NightChartProps, 'span' | 'readout' | 'children'>) {
  const { span, readout, children } = props
  const { clock } = useUnits()
  const [share, setShare] = useState<number>()
  const pointAt = ({ currentTarget, clientX }: PointerEvent) => {
    const { left, width } = currentTarget.getBoundingClientRect()
    if (width > 0) setShare(clamp((clientX - left) / width, 0, 1))
  }
  const at = share === undefined ? undefined : span.start + share * (span.end - span.start)
  return (
    <div
      className={plot.plot}
      onPointerMove={pointAt}
      onPointerDown={pointAt}
      onPointerLeave={() => setShare(undefined)}
    >
      {children}
      {share !== undefined && at !== undefined && (
        <>
          <span className={plot.cursor} style={{ left: `${share * 100}%` }} />
          <Readout left={share * 100} lines={[formatClockTime(instantOf(at), clock), readout(at)]} />
        </>
      )}
    </div>
  )
}

const hourMs = 3_600_000
const edge = 0.03

/** Every whole hour where the rider is. */
function Hours({ span }: { readonly span: NightSpan }) {
  const { clock } = useUnits()
  const first = new Date(span.start).setMinutes(0, 0, 0) + hourMs
  const hours: number[] = []
  for (let at = first; at < span.end; at += hourMs) hours.push(at)
  return (
    <div className={plot.days} aria-hidden="true" data-hours="">
      {hours.map((at) => {
        const share = shareOf(span, at)
        return (
          <span
            key={at}
            style={{ left: `${share * 100}%` }}
            data-edge={share < edge ? 'start' : share > 1 - edge ? 'end' : undefined}
          >
            {hourLabel(new Date(at).getHours(), clock)}
          </span>
        )
      })}
    </div>
  )
}
