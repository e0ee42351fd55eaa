import type { Ride } from '#core/contract/records/ride-records.ts'
import { rideDominantZone } from '#core/training/rides/ride-zone.ts'
import { zoneName } from '#core/words/zones.ts'
import { ZoneDot } from '../../parts/marks/ZoneDot.tsx'
import styles from './RideZone.module.css'

/** The zone that a ride was about. A test goes through many of them, and its chip says what it was. */
export function RideZone({ ride }: { readonly ride: Ride }) {
  const zone = ride.test ? undefined : rideDominantZone(ride.steps, ride.metrics)
  if (!zone) return null
  return (
    <span className={styles.zone}>
      <ZoneDot zone={zone} /> {zoneName(zone)}
    </span>
  )
}
