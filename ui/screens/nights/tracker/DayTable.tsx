import { formatShortDate } from '#core/base/day-words.ts'
import type { Day, Instant } from '#core/base/days.ts'
import type { WellnessDay } from '#core/contract/records/integration-records.ts'
import type { NightsChartDay } from '#core/nights/night-days.ts'
import { type NightField, type NumberField, nightNumber } from '#core/nights/night-fields.ts'
import type { NightFlag } from '#core/nights/night-trends.ts'
import { trackerTells } from '#core/nights/sleep-trackers.ts'
import type { NightTracker } from '#core/nights/tracker-readings.ts'
import { rideTitle } from '#core/training/rides/ridden-workout.ts'
import { type ClockStyle, formatClockTime } from '#core/words/measures.ts'
import {
  formatHoursMinutes,
  formatSignedHours,
  formatWholeMinutes,
  formatZoneLabel,
} from '#core/words/night-formats.ts'
import { Surface } from '../../../kit/Surface.tsx'
import { useUnits } from '../../../parts/services/use-units.ts'
import { heartRateFormat, hrvFormat, unmeasured } from '../readings/tracker-tiles.ts'
import styles from './DayTable.module.css'

interface Column {
  readonly title: string
  readonly field: NightField
  readonly cell: (night: WellnessDay, day: NightsChartDay, clock: ClockStyle) => string | undefined
}

const oneDecimal = (value: number) => value.toFixed(1)

const columns: readonly Column[] = [
  numberColumn('Asleep', 'asleep', formatHoursMinutes),
  numberColumn('Deep', 'deep', formatHoursMinutes),
  numberColumn('REM', 'rem', formatHoursMinutes),
  numberColumn('Light', 'light', formatHoursMinutes),
  numberColumn('Awake', 'awake', formatHoursMinutes),
  numberColumn('HRV', 'hrv', hrvFormat.format, { flag: 'hrv-under-range', words: 'under range' }),
  {
    title: '7-day HRV',
    field: 'hrv',
    cell: (_, { averages }) => (averages.hrv === undefined ? undefined : hrvFormat.format(averages.hrv)),
  },
  numberColumn('Heart rate overnight', 'heartRate', heartRateFormat.format),
  numberColumn('Breathing', 'breathing', oneDecimal, { flag: 'breathing-over-range', words: 'over range' }),
  timeColumn('Asleep at', ({ sleepStart }) => sleepStart),
  timeColumn('Woke at', ({ sleepEnd }) => sleepEnd),
  numberColumn('Debt', 'sleepDebt', formatSignedHours),
  numberColumn('Fell asleep in', 'latency', formatWholeMinutes),
  numberColumn('Toss and turns', 'tossAndTurns', String),
  numberColumn('Snoring', 'snoring', formatWholeMinutes),
  numberColumn('Bed °C', 'bedTemp', oneDecimal),
  numberColumn('Room °C', 'roomTemp', oneDecimal),
]

function numberColumn(
  title: string,
  field: NumberField,
  format: (value: number) => string,
  marked?: { readonly flag: NightFlag; readonly words: string },
): Column {
  return {
    title,
    field,
    cell(night, { flags }) {
      const value = nightNumber(night, field)
      if (value === undefined) return undefined
      return marked && flags.includes(marked.flag) ? `${format(value)} ${marked.words}` : format(value)
    },
  }
}

function timeColumn(title: string, read: (night: WellnessDay) => Instant | undefined): Column {
  return {
    title,
    field: 'timing',
    cell(night, _, clock) {
      const moment = read(night)
      return moment && formatClockTime(moment, clock)
    },
  }
}

interface DayTableProps {
  readonly days: readonly NightsChartDay[]
  readonly tracker: NightTracker
  readonly today: Day
}

/** Every day in numbers, the newest first. */
export function DayTable({ days, tracker, today }: DayTableProps) {
  const { clock } = useUnits()
  const shown = columns.filter(({ field }) => trackerTells(tracker, field))
  return (
    <Surface padding="none">
      {/* wider than most windows: it scrolls inside its card */}
      <section
        className={styles.scroll}
        aria-label="Every day"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: scrolls by its keys
        tabIndex={0}
      >
        <table className={styles.table}>
          <caption>Every day of the window, its ride and the night after</caption>
          <thead>
            <tr>
              <th scope="col" rowSpan={2}>
                Day
              </th>
              <th scope="col" rowSpan={2}>
                Ride
              </th>
              <th scope="colgroup" colSpan={shown.length}>
                The night after
              </th>
            </tr>
            <tr>
              {shown.map(({ title }) => (
                <th key={title} scope="col">
                  {title}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {days.toReversed().map((each) => {
              const { day, night, ride, upcoming } = each
              return (
                <tr key={day}>
                  <th scope="row">{formatShortDate(day, today)}</th>
                  <td>{ride ? `${rideTitle(ride.ride)} · ${formatZoneLabel(ride.zone)}` : unmeasured}</td>
                  {night ? (
                    shown.map(({ title, cell }) => (
                      <td key={title}>{cell(night, each, clock) ?? unmeasured}</td>
                    ))
                  ) : (
                    <td colSpan={shown.length} className={styles.missing}>
                      {upcoming ? 'Not slept yet' : 'No night recorded'}
                    </td>
                  )}
                </tr>
              )
            })}
          </tbody>
        </table>
      </section>
    </Surface>
  )
}
