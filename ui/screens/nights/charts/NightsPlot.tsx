import { type KeyboardEvent, type PointerEvent, type ReactNode, useState } from 'react'
import { formatShortDate, formatWeekdayDay } from '#core/base/day-words.ts'
import type { ObservableValue } from '#core/base/observable-value.ts'
import { clamp } from '#core/base/statistics.ts'
import type { NightsChartDay } from '#core/nights/night-days.ts'
import { rideTitle } from '#core/training/rides/ridden-workout.ts'
import { formatNightOf } from '#core/words/night-formats.ts'
import { ChartReadout } from '../../../kit/ChartReadout.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import type { ChartScale } from './chart-scale.ts'
import styles from './Plot.module.css'
import { type OpenedMark, openedIndex } from './RideMarks.tsx'
import { useKeptInside } from './use-kept-inside.ts'

/** The days of a chart, and what is told of each. */
export interface ReadDays {
  readonly title: string
  readonly days: readonly NightsChartDay[]
  /** What a day shows while it is pointed at, a line each. */
  readonly readout: (day: NightsChartDay, index: number) => readonly string[]
  readonly hasNight?: ((day: NightsChartDay, index: number) => boolean) | undefined
}

interface NightsPlotProps extends ReadDays {
  readonly scale: ChartScale
  readonly isOfNights: boolean
  readonly openedMark: ObservableValue<OpenedMark | undefined>
  /** A press on a day tells of its ride: there are no marks for it. */
  readonly opensRides: boolean
  /** The drawing. It is not drawn again while the pointer moves. */
  readonly children: ReactNode
}

/** Reads any day of a chart, by pointer or by arrow keys. */
export function NightsPlot(props: NightsPlotProps) {
  const { title, days, scale, isOfNights, openedMark, opensRides, children } = props
  const [pointed, setPointed] = useState<number>()
  const day = pointed === undefined ? undefined : days[pointed]
  // the words of a ride that was asked for stand there alone
  const opened = useObservableValue(openedMark)
  const isRideShown = opened?.pinned === true && openedIndex(days, opened) >= 0

  const pointAt = ({ currentTarget, clientX }: PointerEvent) => {
    const { left, width } = currentTarget.getBoundingClientRect()
    if (width > 0) setPointed(scale.indexAt(clamp((clientX - left) / width, 0, 1)))
  }
  const showRide = (byTouch = false) => {
    if (day) openedMark.set({ day: day.day, pinned: true, byTouch })
  }
  const onKeyDown = (event: KeyboardEvent) => {
    const last = days.length - 1
    const from = pointed ?? last
    const to = { ArrowLeft: from - 1, ArrowRight: from + 1, Home: 0, End: last }[event.key]
    if (to !== undefined) setPointed(clamp(to, 0, last))
    else if (event.key === 'Escape' && (pointed !== undefined || openedMark.get())) {
      setPointed(undefined)
      openedMark.set(undefined)
    } else if (event.key === 'Enter' && (isOfNights || opensRides) && day?.ride) showRide()
    else return
    event.preventDefault()
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: a field set would be a form's
    <div
      role="group"
      aria-label={`${title}: arrow keys read the ${isOfNights ? 'nights' : 'days'} one by one`}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: its keys read the days
      tabIndex={0}
      className={styles.plot}
      data-track-off=""
      onPointerMove={pointAt}
      onPointerDown={pointAt}
      onPointerLeave={() => setPointed(undefined)}
      onBlur={() => setPointed(undefined)}
      onKeyDown={onKeyDown}
      data-opens={(opensRides && day?.ride !== undefined) || undefined}
      onClick={
        opensRides
          ? () => (day?.ride ? showRide(matchMedia('(hover: none)').matches) : openedMark.set(undefined))
          : undefined
      }
    >
      {children}
      {day && pointed !== undefined && !isRideShown && (
        <>
          <span className={styles.cursor} style={{ left: `${scale.left(pointed)}%` }} />
          <Readout left={scale.left(pointed)} lines={linesOf(props, day, pointed)} />
        </>
      )}
    </div>
  )
}

/** The first line says what is read. */
export function Readout({ left, lines }: { readonly left: number; readonly lines: readonly string[] }) {
  const box = useKeptInside<HTMLDivElement>()
  const [head, ...others] = lines
  return (
    <ChartReadout ref={box} left={left} aria-live="polite">
      <b>{head}</b>
      {others.map((line) => (
        <span key={line}>{line}</span>
      ))}
    </ChartReadout>
  )
}

function linesOf(props: NightsPlotProps, day: NightsChartDay, index: number): readonly string[] {
  const { isOfNights, readout, hasNight = ({ night }) => night !== undefined } = props
  if (!isOfNights) return [formatShortDate(day.day), ...readout(day, index)]
  const missing = day.upcoming ? 'Not slept yet' : 'No night recorded'
  return [
    formatNightOf(day.morning),
    ...(hasNight(day, index) ? readout(day, index) : [missing]),
    ...(day.ride ? [`Ride on ${formatWeekdayDay(day.day)}: ${rideTitle(day.ride.ride)}`] : []),
  ]
}
