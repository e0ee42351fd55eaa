import { addDays, type Day } from '#core/base/days.ts'
import type { WellnessDay } from '#core/contract/records/integration-records.ts'
import { type NightsChartDay, nightsMean } from '#core/nights/night-days.ts'
import type { NumberField } from '#core/nights/night-fields.ts'
import type { NightsRange } from '#core/nights/nights-data.ts'
import { trackerSends, trackerTells } from '#core/nights/sleep-trackers.ts'
import type { NightTracker } from '#core/nights/tracker-readings.ts'
import {
  changeVersusWords,
  formatNightsWindow,
  formatSignedHours,
  formatSignedValue,
} from '#core/words/night-formats.ts'
import { fieldCharts } from '../charts/field-charts.ts'
import { RideLoadChart } from '../charts/RideLoadChart.tsx'
import type { OpenRide } from '../charts/RideMarks.tsx'
import { SleepChart } from '../charts/SleepChart.tsx'
import { ReadingsCard } from '../readings/ReadingsCard.tsx'
import {
  breathingFormat,
  heartRateFormat,
  hoursFormat,
  hrvFormat,
  type NumberFormat,
  type TileReading,
  unmeasured,
} from '../readings/tracker-tiles.ts'
import { DayTable } from './DayTable.tsx'
import styles from './TrackerRange.module.css'

type WindowRange = Exclude<NightsRange, 'night'>

interface TrackerRangeProps {
  readonly tracker: NightTracker
  readonly range: WindowRange
  readonly days: readonly NightsChartDay[]
  /** All of the tracker. */
  readonly nights: readonly WellnessDay[]
  readonly today: Day
  readonly table: boolean
  readonly onOpenRide: OpenRide
}

const rangeWords: Readonly<Record<WindowRange, string>> = {
  '7d': '7 days',
  '1m': 'month',
  '3m': '3 months',
  '6m': '6 months',
}

/** A window of one tracker's nights: in short, then as charts or as a table of every day. */
export function TrackerRange(props: TrackerRangeProps) {
  const { tracker, range, days, nights, today, table, onOpenRide } = props
  const first = days[0]!.day
  const last = days.at(-1)!.day
  const earliest = addDays(first, -days.length)
  // a night is dated by the morning after its day
  const previous = nights.filter(({ day }) => day > earliest && day <= first)
  const chart = { days, onOpenRide }
  return (
    <>
      <ReadingsCard
        label={last === today ? `The last ${rangeWords[range]}` : formatNightsWindow(first, last, today)}
        readings={summaryOf(tracker, days, previous, `previous ${rangeWords[range]}`)}
      />
      {table ? (
        <DayTable tracker={tracker} days={days} today={today} />
      ) : (
        <div className={styles.charts}>
          <RideLoadChart {...chart} />
          <SleepChart {...chart} stages={trackerSends(tracker, 'stages')} />
          {charted
            .filter((field) => trackerTells(tracker, field))
            .map((field) => {
              const Chart = fieldCharts[field]
              return <Chart key={field} {...chart} />
            })}
        </div>
      )}
    </>
  )
}

const charted = [
  'hrv',
  'heartRate',
  'breathing',
  'timing',
  'sleepDebt',
  'tossAndTurns',
  'snoring',
  'latency',
  'bedTemp',
  'roomTemp',
] as const

interface SummaryLine {
  readonly label: string
  readonly field: NumberField
  readonly numbers: NumberFormat
  readonly step: number
  readonly showChange: (change: number) => string
  readonly upIsBetter: boolean
}

const lines: readonly SummaryLine[] = [
  {
    label: 'Asleep',
    field: 'asleep',
    numbers: hoursFormat,
    step: 60,
    showChange: formatSignedHours,
    upIsBetter: true,
  },
  {
    label: 'HRV',
    field: 'hrv',
    numbers: hrvFormat,
    step: 1,
    showChange: (change) => formatSignedValue(change, 0, ' ms'),
    upIsBetter: true,
  },
  {
    label: 'Heart rate overnight',
    field: 'heartRate',
    numbers: heartRateFormat,
    step: 0.1,
    showChange: (change) => formatSignedValue(change, 1, ' bpm'),
    upIsBetter: false,
  },
  {
    label: 'Breathing',
    field: 'breathing',
    numbers: breathingFormat,
    step: 0.1,
    showChange: (change) => formatSignedValue(change, 1, ' /min'),
    upIsBetter: false,
  },
]

const leastPrevious = 3

function summaryOf(
  tracker: NightTracker,
  days: readonly NightsChartDay[],
  previous: readonly WellnessDay[],
  against: string,
): readonly TileReading[] {
  const expected = days.filter(({ upcoming }) => !upcoming).length
  const nights = days.flatMap(({ night }) => night ?? [])
  const isComparable = previous.length >= leastPrevious
  const readings = lines
    .filter(({ field }) => trackerTells(tracker, field))
    .map(({ label, field, numbers, step, showChange, upIsBetter }): TileReading => {
      const mean = nightsMean(nights, field)
      if (mean === undefined) return { label, value: unmeasured, note: 'no nights' }
      const before = isComparable ? nightsMean(previous, field) : undefined
      const band = days.at(-1)?.bands[field]
      return {
        label,
        value: numbers.format(mean),
        ...(before === undefined
          ? { note: 'no earlier nights to compare' }
          : { delta: changeVersusWords(mean - before, { step, show: showChange, against, upIsBetter }) }),
        ...(band ? { usual: { ...band, ...numbers, value: mean } } : {}),
      }
    })
  const missing = expected - nights.length
  return [
    ...readings,
    { label: 'Nights', value: `${nights.length} of ${expected}`, note: `${missing} missing` },
  ]
}
