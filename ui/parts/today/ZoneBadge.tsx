import type { PowerZoneNumber } from '#core/training/zones.ts'
import { zoneColorVar } from '../marks/zone-color.ts'
import styles from './ZoneBadge.module.css'

export function ZoneBadge({ zone }: { readonly zone: PowerZoneNumber }) {
  return (
    <span
      role="img"
      aria-label={`zone ${zone}`}
      className={styles.badge}
      data-deep={zone > 5 || undefined}
      style={{ background: zoneColorVar(zone) }}
    >
      Z{zone}
    </span>
  )
}
