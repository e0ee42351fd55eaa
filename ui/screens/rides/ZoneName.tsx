import type { PowerZoneNumber } from '#core/training/zones.ts'
import { zoneName } from '#core/words/zones.ts'
import { ZoneDot } from '../../parts/marks/ZoneDot.tsx'
import styles from './ZoneName.module.css'

export function ZoneName({ zone }: { readonly zone: PowerZoneNumber }) {
  return (
    <span className={styles.name}>
      <ZoneDot zone={zone} /> {zoneName(zone)}
    </span>
  )
}
