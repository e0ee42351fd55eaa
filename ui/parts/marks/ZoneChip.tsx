import type { PowerZoneNumber } from '#core/training/zones.ts'
import { zoneName } from '#core/words/zones.ts'
import { Chip } from '../../kit/Chip.tsx'
import styles from './ZoneChip.module.css'
import { ZoneDot } from './ZoneDot.tsx'

interface ZoneChipProps {
  readonly zone: PowerZoneNumber
  /** Leaves the name out on narrow windows. */
  readonly shortOnNarrow?: boolean
  readonly numberOnly?: boolean
}

/** `Z3 Tempo`, with the zone's colour. */
export function ZoneChip({ zone, shortOnNarrow = false, numberOnly = false }: ZoneChipProps) {
  return (
    <Chip tone="muted">
      <ZoneDot zone={zone} />
      <span>
        Z{zone}
        {!numberOnly && (
          <span className={shortOnNarrow ? styles.wideOnly : undefined}> {zoneName(zone)}</span>
        )}
      </span>
    </Chip>
  )
}
