import type { PowerZoneNumber } from '#core/training/zones.ts'
import styles from './ZoneDot.module.css'
import { zoneColorVar } from './zone-color.ts'

/** A dot in the zone's colour, beside the words that name it. */
export function ZoneDot({ zone }: { readonly zone?: PowerZoneNumber | undefined }) {
  return <span className={styles.dot} style={{ background: zoneColorVar(zone) }} aria-hidden="true" />
}
