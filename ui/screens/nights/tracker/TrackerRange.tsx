import { addDays, type Day } from '#core/base/days.ts'
import type { WellnessDay } from '#core/contract/records/integration-records.ts'
import { type NightsChartDay, nightsMean, type RangedField } from '#core/nights/night-days.ts'
import type { NightsRange } from '#core/nights/nights-data.ts'
import { type NightFact, trackerSends } from '#core/nights/sleep-trackers.ts'
import type { NightTracker } from '#core/nights/tracker-readings.ts'
import {
  changeVersusWords,
  formatHoursMinutes,
  formatNightsWindow,
  formatSignedHours,
  formatSignedValue,
} from '#core/words/night-formats.ts'
import { mostNarrowDays } from '../charts/chart-props.ts'
import {
  BedTemperatureChart,
  BreathingRateChart,
  HrvChart,
  OvernightHeartRateChart,
  RoomTemperatureChart,
} from '../charts/measure-charts.tsx'
import { FallAsleepChart, SleepDebtChart, SnoringChart, TossAndTurnsChart } from '../charts/NightBarChart.tsx'
import { RideLoadChart } from '../charts/RideLoadChart.tsx'
import type { OpenRide } from '../charts/RideMarks.tsx'
import { SleepChart } from '../charts/SleepChart.tsx'
import { SleepTimingChart } from '../charts/SleepTimingChart.tsx'
import { ReadingsCard } from '../readings/ReadingsCard.tsx'
import {
  breathingFormat,
  heartRateFormat,
  hrvFormat,
  type TileReading,
  type UsualReading,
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
  const sends = (fact: NightFact) => trackerSends(tracker, fact)
  const chart = { days, onOpenRide, wide: days.length > mostNarrowDays }
  return (
    <>
      <ReadingsCard
        label={last === today ? `The last ${rangeWords[range]}` : formatNightsWindow(first, last, today)}
        readings={summaryOf(days, previous, `previous ${rangeWords[range]}`, sends)}
      />
      {table ? (
        <DayTable days={days} sends={sends} today={today} />
      ) : (
        <div className={styles.charts}>
          <RideLoadChart days={days} onOpenRide={onOpenRide} />
          <SleepChart {...chart} stages={sends('stages')} />
          {sends('hrv') && <HrvChart {...chart} />}
          {sends('restingHeartRate') && <OvernightHeartRateChart {...chart} />}
          {sends('breathing') && <BreathingRateChart {...chart} />}
          {sends('timing') && <SleepTimingChart {...chart} />}
          {sends('sleepDebt') && <SleepDebtChart {...chart} />}
          {sends('tossAndTurns') && <TossAndTurnsChart {...chart} />}
          {sends('snoring') && <SnoringChart {...chart} />}
          {sends('latency') && <FallAsleepChart {...chart} />}
          {sends('temperature') && <BedTemperatureChart {...chart} />}
          {sends('temperature') && <RoomTemperatureChart {...chart} />}
        </div>
      )}
    </>
  )
}

interface SummaryLine {
  readonly label: string
  readonly needs?: NightFact
  readonly read: (night: WellnessDay) => number | undefined
  readonly geometric?: true
  readonly format: (value: number) => string
  readonly step: number
  readonly showChange: (change: number) => string
  readonly upIsBetter: boolean
  readonly usual?: {
    readonly field: RangedField
    readonly numbers: Omit<UsualReading, 'lower' | 'upper' | 'value'>
  }
}

const lines: readonly SummaryLine[] = [
  {
    label: 'Asleep',
    read: ({ sleepSeconds }) => sleepSeconds,
    format: formatHoursMinutes,
    step: 60,
    showChange: formatSignedHours,
    upIsBetter: true,
  },
  {
    label: 'HRV',
    needs: 'hrv',
    read: ({ hrvMs }) => hrvMs,
    geometric: true,
    format: hrvFormat.format,
    step: 1,
    showChange: (change) => formatSignedValue(change, 0, ' ms'),
    upIsBetter: true,
    usual: { field: 'hrv', numbers: hrvFormat },
  },
  {
    label: 'Heart rate overnight',
    needs: 'restingHeartRate',
    read: ({ restingHeartRate }) => restingHeartRate,
    format: heartRateFormat.format,
    step: 0.1,
    showChange: (change) => formatSignedValue(change, 1, ' bpm'),
    upIsBetter: false,
    usual: { field: 'heartRate', numbers: heartRateFormat },
  },
  {
    label: 'Breathing',
    needs: 'breathing',
    read: ({ respiratoryRate }) => respiratoryRate,
    format: breathingFormat.format,
    step: 0.1,
    showChange: (change) => formatSignedValue(change, 1, ' /min'),
    upIsBetter: false,
    usual: { field: 'breathing', numbers: breathingFormat },
  },
]

const leastPrevious = 3

function summaryOf(
  days: readonly NightsChartDay[],
  previous: readonly WellnessDay[],
  against: string,
  sends: (fact: NightFact) => boolean,
): readonly TileReading[] {
  const expected = days.filter(({ upcoming }) => !upcoming).length
  const nights = days.flatMap(({ night }) => night ?? [])
  const isComparable = previous.length >= leastPrevious
  const readings = lines
    .filter(({ needs }) => needs === undefined || sends(needs))
    .map(({ label, read, geometric, format, step, showChange, upIsBetter, usual }): TileReading => {
      const mean = nightsMean(nights, read, geometric)
      if (mean === undefined) return { label, value: unmeasured, note: 'no nights' }
      const before = isComparable ? nightsMean(previous, read, geometric) : undefined
      const band = usual && days.at(-1)?.bands[usual.field]
      return {
        label,
        value: format(mean),
        ...(before === undefined
          ? { note: 'no earlier nights to compare' }
          : { delta: changeVersusWords(mean - before, { step, show: showChange, against, upIsBetter }) }),
        ...(band && usual ? { usual: { ...band, ...usual.numbers, value: mean } } : {}),
      }
    })
  const missing = expected - nights.length
  return [
    ...readings,
    { label: 'Nights', value: `${nights.length} of ${expected}`, note: `${missing} missing` },
  ]
}
