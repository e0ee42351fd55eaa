import { formatWeekdayDay } from '#core/base/day-words.ts'
import type { NightsChartDay } from '#core/nights/night-days.ts'
import { rideTitle } from '#core/training/rides/ridden-workout.ts'
import { formatClock } from '#core/words/durations.ts'
import { formatClockTime } from '#core/words/measures.ts'
import { rideStrainFacts } from '#core/words/night-formats.ts'
import { joinFacts } from '#core/words/phrases.ts'
import { Button } from '../../../kit/Button.tsx'
import { Facts } from '../../../kit/Facts.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import { zoneColorVar } from '../../../parts/marks/zone-color.ts'
import { useUnits } from '../../../parts/services/use-units.ts'
import type { OpenRide } from '../charts/RideMarks.tsx'
import styles from './RideLine.module.css'

/** The ride of the day before a night. */
export function RideLine({ day, onOpen }: { readonly day: NightsChartDay; readonly onOpen: OpenRide }) {
  const { clock } = useUnits()
  const label = `Ride on ${formatWeekdayDay(day.day)}`
  if (!day.ride) {
    return (
      <Surface as="section" padding="sm" aria-label={label} className={styles.line}>
        <Text tone="soft">No ride on {formatWeekdayDay(day.day)}</Text>
      </Surface>
    )
  }
  const { ride, zone, others } = day.ride
  const facts = [
    formatClockTime(ride.startedAt, clock),
    formatClock(ride.durationSeconds),
    ...rideStrainFacts(zone, ride),
    ...(others > 0 ? [`${others + 1} rides that day`] : []),
  ]
  return (
    <Surface as="section" padding="sm" aria-label={label} className={styles.line}>
      <Text as="span" size="small" tone="quiet">
        {label}
      </Text>
      <Text size="small" tone="soft" tabular className={styles.ride}>
        <Facts>
          <b className={styles.title}>
            <span className={styles.key} style={{ background: zoneColorVar(zone) }} />
            {rideTitle(ride)}
          </b>
          {joinFacts(...facts)}
        </Facts>
      </Text>
      <Button variant="ghost" flush="start" onClick={() => onOpen(ride)}>
        Open ride ›
      </Button>
    </Surface>
  )
}
