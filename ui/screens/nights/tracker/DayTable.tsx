import { formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { WellnessDay } from '#core/contract/records/integration-records.ts'
import type { NightsChartDay } from '#core/nights/night-days.ts'
import type { NightFact } from '#core/nights/sleep-trackers.ts'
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
  readonly needs?: NightFact
  readonly cell: (night: WellnessDay, day: NightsChartDay, clock: ClockStyle) => string | undefined
}

const columns: readonly Column[] = [
  { title: 'Asleep', cell: ({ sleepSeconds }) => worded(sleepSeconds, formatHoursMinutes) },
  { title: 'Deep', needs: 'stages', cell: ({ deepSeconds }) => worded(deepSeconds, formatHoursMinutes) },
  { title: 'REM', needs: 'stages', cell: ({ remSeconds }) => worded(remSeconds, formatHoursMinutes) },
  { title: 'Light', needs: 'stages', cell: ({ lightSeconds }) => worded(lightSeconds, formatHoursMinutes) },
  { title: 'Awake', needs: 'stages', cell: ({ awakeSeconds }) => worded(awakeSeconds, formatHoursMinutes) },
  {
    title: 'HRV',
    needs: 'hrv',
    cell: ({ hrvMs }, { flags }) =>
      worded(
        hrvMs,
        (ms) => `${hrvFormat.format(ms)}${flags.includes('hrv-under-range') ? ' under range' : ''}`,
      ),
  },
  { title: '7-day HRV', needs: 'hrv', cell: (_, { averages }) => worded(averages.hrv, hrvFormat.format) },
  {
    title: 'Heart rate overnight',
    needs: 'restingHeartRate',
    cell: ({ restingHeartRate }) => worded(restingHeartRate, heartRateFormat.format),
  },
  {
    title: 'Breathing',
    needs: 'breathing',
    cell: ({ respiratoryRate }, { flags }) =>
      worded(
        respiratoryRate,
        (rate) => `${rate.toFixed(1)}${flags.includes('breathing-over-range') ? ' over range' : ''}`,
      ),
  },
  {
    title: 'Asleep at',
    needs: 'timing',
    cell: ({ sleepStart }, _, clock) => sleepStart && formatClockTime(sleepStart, clock),
  },
  {
    title: 'Woke at',
    needs: 'timing',
    cell: ({ sleepEnd }, _, clock) => sleepEnd && formatClockTime(sleepEnd, clock),
  },
  {
    title: 'Debt',
    needs: 'sleepDebt',
    cell: ({ sleepDebtSeconds }) => worded(sleepDebtSeconds, formatSignedHours),
  },
  {
    title: 'Fell asleep in',
    needs: 'latency',
    cell: ({ latencyAsleepSeconds }) => worded(latencyAsleepSeconds, formatWholeMinutes),
  },
  {
    title: 'Toss and turns',
    needs: 'tossAndTurns',
    cell: ({ tossAndTurns }) => worded(tossAndTurns, String),
  },
  {
    title: 'Snoring',
    needs: 'snoring',
    cell: ({ snoreSeconds }) => worded(snoreSeconds, formatWholeMinutes),
  },
  { title: 'Bed °C', needs: 'temperature', cell: ({ bedTempC }) => worded(bedTempC, oneDecimal) },
  { title: 'Room °C', needs: 'temperature', cell: ({ roomTempC }) => worded(roomTempC, oneDecimal) },
]

const oneDecimal = (value: number) => value.toFixed(1)

function worded(value: number | undefined, format: (value: number) => string): string | undefined {
  return value === undefined ? undefined : format(value)
}

interface DayTableProps {
  readonly days: readonly NightsChartDay[]
  readonly sends: (fact: NightFact) => boolean
  readonly today: Day
}

/** Every day in numbers, the newest first. */
export function DayTable({ days, sends, today }: DayTableProps) {
  const { clock } = useUnits()
  const shown = columns.filter(({ needs }) => needs === undefined || sends(needs))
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
