import { type ComponentType, useMemo } from 'react'
import { addDays, type Day } from '#core/base/days.ts'
import { nightDays } from '#core/nights/night-days.ts'
import { type NightsData, trackersInUse } from '#core/nights/nights-data.ts'
import { sleepTrackers, trackerSends } from '#core/nights/sleep-trackers.ts'
import type { NightTracker } from '#core/nights/tracker-readings.ts'
import { capitalize } from '#core/words/phrases.ts'
import { useUnits } from '../../../parts/services/use-units.ts'
import { mostNarrowDays, type NightChartProps } from '../charts/chart-props.ts'
import { BedTemperatureChart, RoomTemperatureChart } from '../charts/measure-charts.tsx'
import { FallAsleepChart, SleepDebtChart, SnoringChart, TossAndTurnsChart } from '../charts/NightBarChart.tsx'
import { SleepChart } from '../charts/SleepChart.tsx'
import { SleepTimingChart } from '../charts/SleepTimingChart.tsx'
import { ReadingsCard } from './ReadingsCard.tsx'
import { type TileName, tileNames, tiles } from './tracker-tiles.ts'

interface TrackerReadingsProps {
  readonly data: NightsData
  /** The mornings of the first and the last night. */
  readonly from: Day
  readonly last: Day
  readonly today: Day
}

/** These four are shown from all trackers together. */
const combined: readonly TileName[] = ['asleep', 'hrv', 'heartRate', 'breathing']

const charts: readonly (readonly [TileName, ComponentType<NightChartProps>])[] = [
  ['deep', SleepChart],
  ['timing', SleepTimingChart],
  ['latency', FallAsleepChart],
  ['tossAndTurns', TossAndTurnsChart],
  ['snoring', SnoringChart],
  ['sleepDebt', SleepDebtChart],
  ['bedTemp', BedTemperatureChart],
  ['roomTemp', RoomTemperatureChart],
]

/** What only the trackers themselves tell, each thing from the one that tells it best. */
export function TrackerReadings(props: TrackerReadingsProps) {
  return props.from === props.last ? <OfOneNight {...props} /> : <OfWindow {...props} />
}

function OfOneNight({ data, last, today }: TrackerReadingsProps) {
  const { clock } = useUnits()
  const shown = tileNames
    .filter((tile) => !combined.includes(tile))
    .map((tile) => ({ tile, tracker: bestTrackerFor(data, tile, last, last) }))
  return [...new Set(shown.flatMap(({ tracker }) => tracker ?? []))].map((tracker) => {
    const own = shown.filter((each) => each.tracker === tracker)
    const [day] = nightDays({
      nights: data.nights[tracker],
      from: addDays(last, -1),
      to: addDays(last, -1),
      today,
    })
    const night = day?.night
    if (!day || !night) return null
    return (
      <ReadingsCard
        key={tracker}
        label={`${capitalize(sleepTrackers[tracker].yours)}’s night`}
        readings={own.map(({ tile }) => tiles[tile].describe(night, day, clock))}
      />
    )
  })
}

function OfWindow({ data, from, last, today }: TrackerReadingsProps) {
  const shown = useMemo(() => {
    const daysOf = new Map<NightTracker, ReturnType<typeof nightDays>>()
    return charts.flatMap(([tile, Chart]) => {
      const tracker = bestTrackerFor(data, tile, from, last)
      if (!tracker) return []
      const days =
        daysOf.get(tracker) ??
        nightDays({ nights: data.nights[tracker], from: addDays(from, -1), to: addDays(last, -1), today })
      daysOf.set(tracker, days)
      return { tile, Chart, days, source: sleepTrackers[tracker].yours }
    })
  }, [data, from, last, today])
  return shown.map(({ tile, Chart, days, source }) => (
    <Chart key={tile} days={days} from={source} wide={days.length > mostNarrowDays} />
  ))
}

/** The one with the most nights that tell it. */
function bestTrackerFor(data: NightsData, tile: TileName, from: Day, last: Day): NightTracker | undefined {
  const { needs, read } = { needs: undefined, ...tiles[tile] }
  let best: { readonly tracker: NightTracker; readonly nights: number } | undefined
  for (const tracker of trackersInUse(data)) {
    if (!trackerSends(tracker, needs)) continue
    const told = data.nights[tracker].filter(
      (night) => night.day >= from && night.day <= last && read(night) !== undefined,
    )
    if (told.length > (best?.nights ?? 0)) best = { tracker, nights: told.length }
  }
  return best?.tracker
}
