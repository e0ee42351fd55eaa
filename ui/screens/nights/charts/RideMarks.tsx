import { type MouseEvent, memo, type PointerEvent, useEffect, useRef } from 'react'
import { formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { ObservableValue } from '#core/base/observable-value.ts'
import type { Cancel } from '#core/base/scheduler.ts'
import type { RideEffort } from '#core/contract/records/ride-views.ts'
import type { NightsChartDay, RideOfDay } from '#core/nights/night-days.ts'
import { rideTitle } from '#core/training/rides/ridden-workout.ts'
import { formatClock } from '#core/words/durations.ts'
import { formatClockTime } from '#core/words/measures.ts'
import { rideStrainFacts } from '#core/words/night-formats.ts'
import { countNoun } from '#core/words/numbers.ts'
import { joinFacts } from '#core/words/phrases.ts'
import { Facts } from '../../../kit/Facts.tsx'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { zoneColorVar } from '../../../parts/marks/zone-color.ts'
import { useUnits } from '../../../parts/services/use-units.ts'
import { type ChartScale, chartScale, mostWordedDays } from './chart-scale.ts'
import styles from './RideMarks.module.css'
import { useKeptInside } from './use-kept-inside.ts'

export type OpenRide = (ride: RideEffort) => void

/** The ride whose few words are shown. */
export interface OpenedMark {
  /** Of the ride: the chart may go on to other days. */
  readonly day: Day
  /** It stays when the pointer leaves. */
  readonly pinned: boolean
  readonly byTouch: boolean
}

interface RideMarksProps {
  readonly days: readonly NightsChartDay[]
  readonly scale: ChartScale
  readonly openedMark: ObservableValue<OpenedMark | undefined>
  readonly onOpenRide: OpenRide | undefined
  /** Without the marks themselves, where the drawing shows the rides. */
  readonly bare: boolean
}

const lingerMs = 300

/** The rides before the nights of a chart, each in the colour of its zone. */
export function RideMarks({ days, scale, openedMark, onOpenRide, bare }: RideMarksProps) {
  const { scheduler } = useClock()
  const opened = useObservableValue(openedMark)
  const closing = useRef<Cancel>(undefined)
  const stay = () => closing.current?.()
  useEffect(() => () => closing.current?.(), [])

  const onPointerOver = (event: PointerEvent) => {
    if (event.pointerType !== 'mouse') return
    const day = dayOf(event)
    stay()
    if (day !== undefined && !opened?.pinned) openedMark.set({ day, pinned: false, byTouch: false })
  }
  const onPointerOut = (event: PointerEvent) => {
    if (event.pointerType !== 'mouse') return
    stay()
    closing.current = scheduler.after(lingerMs, () => {
      if (!openedMark.get()?.pinned) openedMark.set(undefined)
    })
  }
  const onClick = (event: MouseEvent) => {
    const day = dayOf(event)
    if (day === undefined) return
    const { nativeEvent } = event
    const byTouch = 'pointerType' in nativeEvent && ['touch', 'pen'].includes(String(nativeEvent.pointerType))
    const isOpen = opened?.pinned && opened.day === day
    openedMark.set(isOpen ? undefined : { day, pinned: true, byTouch })
  }
  const index = openedIndex(days, opened)
  const day = days[index]
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: listens for the buttons in it, which are many
    <div
      className={styles.marks}
      data-dense={days.length > mostWordedDays || undefined}
      data-bare={bare || undefined}
      onPointerOver={onPointerOver}
      onPointerOut={onPointerOut}
      onClick={onClick}
      onKeyDown={(event) => {
        if (event.key !== 'Escape' || !opened) return
        event.preventDefault()
        openedMark.set(undefined)
      }}
    >
      {/* before the marks, so that the next step of the keyboard leads there */}
      {opened && day?.ride && (
        <RidePopover
          day={day}
          ride={day.ride}
          left={scale.left(index)}
          onClose={opened.byTouch ? () => openedMark.set(undefined) : undefined}
          onOpen={
            onOpenRide &&
            (() => {
              openedMark.set(undefined)
              onOpenRide(day.ride!.ride)
            })
          }
        />
      )}
      {!bare && <Marks days={days} points={scale.points} />}
    </div>
  )
}

/** Where it stands among the days of the chart; -1 for one of another window. */
export function openedIndex(days: readonly NightsChartDay[], opened: OpenedMark | undefined): number {
  return days.findIndex(({ day }) => day === opened?.day)
}

function dayOf({ target }: { readonly target: EventTarget }): Day | undefined {
  const mark = target instanceof Element ? target.closest<HTMLElement>('[data-day]') : null
  return mark?.dataset.day
}

const Marks = memo(function Marks({
  days,
  points,
}: Pick<RideMarksProps, 'days'> & Pick<ChartScale, 'points'>) {
  const { left, isAtEnd, barWidth, dense } = chartScale(days.length, [0, 1], points)
  const isWorded = days.length <= mostWordedDays
  return days.map(({ day, ride }, index) => {
    if (!ride) return null
    const { zone } = ride
    return (
      <button
        key={day}
        type="button"
        className={styles.mark}
        data-day={day}
        data-track="ride-mark"
        data-deep={zone !== undefined && zone >= 6 ? true : undefined}
        data-none={zone === undefined || undefined}
        data-last={(isWorded && isAtEnd(index)) || undefined}
        tabIndex={dense ? -1 : undefined}
        aria-haspopup="dialog"
        aria-label={`Ride on ${formatShortDate(day)}: ${rideTitle(ride.ride)}, ${rideStrainFacts(zone, ride.ride).slice(0, 2).join(', ')}`}
        style={{
          left: `${left(index)}%`,
          background: zoneColorVar(zone),
          ...(isWorded ? {} : { width: `${(barWidth / days.length) * 100}%` }),
        }}
      >
        {isWorded && (zone ? `Z${zone}` : '–')}
      </button>
    )
  })
})

function RidePopover(props: {
  readonly day: NightsChartDay
  readonly ride: RideOfDay
  readonly left: number
  readonly onClose: (() => void) | undefined
  readonly onOpen: (() => void) | undefined
}) {
  const { day, left, onClose, onOpen } = props
  const { ride, zone, others } = props.ride
  const { clock } = useUnits()
  const box = useKeptInside<HTMLDivElement>()
  return (
    <div
      ref={box}
      role="dialog"
      aria-label={`Ride: ${rideTitle(ride)}`}
      className={styles.popover}
      style={{ left: `${left}%` }}
    >
      <p>
        <Facts>
          <b>{rideTitle(ride)}</b>
          {`${formatShortDate(day.day)}, ${formatClockTime(ride.startedAt, clock)}`}
          {formatClock(ride.durationSeconds)}
        </Facts>
      </p>
      <p className={styles.facts}>
        <span className={styles.key} style={{ background: zoneColorVar(zone) }} />
        {joinFacts(...rideStrainFacts(zone, ride))}
      </p>
      {others > 0 && <p>{countNoun(others, 'more ride', 'more rides')} that day</p>}
      {(onClose || onOpen) && (
        <p className={styles.links}>
          {onClose && <LinkButton onClick={onClose}>Close</LinkButton>}
          {onOpen && <LinkButton onClick={onOpen}>Open ride ›</LinkButton>}
        </p>
      )}
    </div>
  )
}
