import { useMemo, useState } from 'react'
import { addDays, type Day } from '#core/base/days.ts'
import { nightDays } from '#core/nights/night-days.ts'
import { integrationFor, type NightsData, nightsRangeStart } from '#core/nights/nights-data.ts'
import { sleepTrackers } from '#core/nights/sleep-trackers.ts'
import type { NightTracker } from '#core/nights/tracker-readings.ts'
import { formatNightOf, formatNightsWindow } from '#core/words/night-formats.ts'
import { capitalize } from '#core/words/phrases.ts'
import { Button } from '../../../kit/Button.tsx'
import { EmptyState } from '../../../kit/EmptyState.tsx'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { Screen } from '../../../kit/Screen.tsx'
import { useNightsData } from '../../../parts/nights/use-nights-data.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useWay } from '../../../parts/way/way.ts'
import { NightsNotHere, type NightsScreenProps } from '../home/NightsScreen.tsx'
import { RangeStepper } from '../home/RangeStepper.tsx'
import { type NightsViewControl, useNightsView } from '../home/use-nights-view.ts'
import { ConnectionStatus } from './ConnectionStatus.tsx'
import { TrackerNight } from './TrackerNight.tsx'
import { TrackerRange } from './TrackerRange.tsx'

interface TrackerNightsScreenProps extends NightsScreenProps {
  readonly tracker: NightTracker
}

const allNights = { screen: 'health' } as const

/** The nights of one tracker, as it measured them. */
export function TrackerNightsScreen(props: TrackerNightsScreenProps) {
  const { tracker, initial, onViewChange } = props
  const way = useWay()
  const { data, failure, reload } = useNightsData()
  const { integrations } = usePlatform()
  const today = useToday()
  const view = useNightsView({ initial, today, latest: today, onViewChange })
  const [table, setTable] = useState(false)
  const { name, yours } = sleepTrackers[tracker]
  const { range, end } = view
  const cameFromNights = way.from?.screen === 'health' && way.from.tracker === undefined
  // its newest night comes sooner when the rider looks for it, and then by a sync as any other
  useMountEffect(() => {
    if (tracker === 'eight_sleep') integrations.refreshEightSleep().catch(() => {})
  })
  return (
    <Screen
      titleId="tracker-nights-title"
      title={name}
      kicker={
        <Button
          variant="ghost"
          flush="start"
          onClick={() => (cameFromNights ? way.back(allNights) : way.to(allNights)?.())}
        >
          ‹ Nights
        </Button>
      }
      lead={`${capitalize(yours)}’s nights, as ${name} measured them.`}
    >
      {props.failed}
      {data ? (
        <>
          <ConnectionStatus tracker={tracker} data={data} today={today} />
          <RangeStepper
            value={range}
            onChange={view.setRange}
            windowWords={
              range === 'night'
                ? formatNightOf(end, today)
                : formatNightsWindow(nightsRangeStart(range, end), end, today)
            }
            onStep={view.step}
            canStepForward={view.canStepForward}
            end={
              range !== 'night' && (
                <Button variant="ghost" aria-pressed={table} onClick={() => setTable(!table)}>
                  {table ? 'Charts' : 'Table'}
                </Button>
              )
            }
          />
          <Body {...props} data={data} view={view} today={today} table={table} />
        </>
      ) : (
        <NightsNotHere failure={failure} onRetry={reload} />
      )}
    </Screen>
  )
}

function Body(
  props: TrackerNightsScreenProps & {
    readonly data: NightsData
    readonly view: NightsViewControl
    readonly today: Day
    readonly table: boolean
  },
) {
  const { tracker, data, view, today, table, onOpenRide } = props
  const { range, end } = view
  const { name, yours } = sleepTrackers[tracker]
  const connect = useWay().to({ screen: 'integrations', section: 'nights' })
  const nights = data.nights[tracker]
  const days = useMemo(() => {
    // one night is named by its morning, a window by its rides
    const [from, to] =
      range === 'night' ? [addDays(end, -1), addDays(end, -1)] : [nightsRangeStart(range, end), end]
    return nightDays({ nights, rides: data.rides, from, to, today })
  }, [nights, data.rides, range, end, today])

  if (nights.length === 0 && !integrationFor(data, tracker)) {
    return (
      <EmptyState
        title={`${name} isn’t connected`}
        action={
          connect && (
            <Button variant="primary" data-track="connect-tracker" data-track-id={tracker} onClick={connect}>
              Connect {name}
            </Button>
          )
        }
      >
        Your nights from {yours} show here once you connect it.
      </EmptyState>
    )
  }
  const [day] = days
  if (range === 'night') {
    return (
      day && (
        <TrackerNight
          key={day.morning}
          tracker={tracker}
          day={day}
          data={data}
          today={today}
          onOpenRide={onOpenRide}
        />
      )
    )
  }
  return (
    <TrackerRange
      tracker={tracker}
      range={range}
      days={days}
      nights={nights}
      today={today}
      table={table}
      onOpenRide={onOpenRide}
    />
  )
}
