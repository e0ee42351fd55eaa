import { useMemo } from 'react'
import { addDays, type Day } from '#core/base/days.ts'
import { nightDays } from '#core/nights/night-days.ts'
import { isTold, type NightField, nightFields } from '#core/nights/night-fields.ts'
import { type NightsData, trackersInUse } from '#core/nights/nights-data.ts'
import { sleepTrackers, trackerTells } from '#core/nights/sleep-trackers.ts'
import { type NightTracker, nightMeasures } from '#core/nights/tracker-readings.ts'
import { capitalize } from '#core/words/phrases.ts'
import { useUnits } from '../../../parts/services/use-units.ts'
import { fieldCharts } from '../charts/field-charts.ts'
import { ReadingsCard } from './ReadingsCard.tsx'
import { tiles } from './tracker-tiles.ts'

interface TrackerReadingsProps {
  readonly data: NightsData
  /** The mornings of the first and the last night. */
  readonly from: Day
  readonly last: Day
  readonly today: Day
}

/** These four are shown from all trackers together. */
const combined: readonly NightField[] = nightMeasures

const charted = [
  'deep',
  'timing',
  'latency',
  'tossAndTurns',
  'snoring',
  'sleepDebt',
  'bedTemp',
  'roomTemp',
] as const

/** What only the trackers themselves tell, each thing from the one that tells it best. */
export function TrackerReadings(props: TrackerReadingsProps) {
  return props.from === props.last ? <OfOneNight {...props} /> : <OfWindow {...props} />
}

function OfOneNight({ data, last, today }: TrackerReadingsProps) {
  const { clock } = useUnits()
  const shown = nightFields
    .filter((field) => !combined.includes(field))
    .map((field) => ({ field, tracker: bestTrackerFor(data, field, last, last) }))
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
        readings={own.map(({ field }) => tiles[field](night, day, clock))}
      />
    )
  })
}

function OfWindow({ data, from, last, today }: TrackerReadingsProps) {
  const shown = useMemo(() => {
    const daysOf = new Map<NightTracker, ReturnType<typeof nightDays>>()
    return charted.flatMap((field) => {
      const tracker = bestTrackerFor(data, field, from, last)
      if (!tracker) return []
      const days =
        daysOf.get(tracker) ??
        nightDays({ nights: data.nights[tracker], from: addDays(from, -1), to: addDays(last, -1), today })
      daysOf.set(tracker, days)
      return { field, days, source: sleepTrackers[tracker].yours }
    })
  }, [data, from, last, today])
  return shown.map(({ field, days, source }) => {
    const Chart = fieldCharts[field]
    return <Chart key={field} days={days} from={source} />
  })
}

/** The one with the most nights that tell it. */
function bestTrackerFor(data: NightsData, field: NightField, from: Day, last: Day): NightTracker | undefined {
  let best: { readonly tracker: NightTracker; readonly nights: number } | undefined
  for (const tracker of trackersInUse(data)) {
    if (!trackerTells(tracker, field)) continue
    const told = data.nights[tracker].filter(
      (night) => night.day >= from && night.day <= last && isTold(night, field),
    )
    if (told.length > (best?.nights ?? 0)) best = { tracker, nights: told.length }
  }
  return best?.tracker
}
