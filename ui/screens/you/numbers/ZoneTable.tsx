import { type CSSProperties, useId } from 'react'
import { classes } from '../../../kit/classes.ts'
import { Text } from '../../../kit/Text.tsx'
import styles from './ZoneTable.module.css'
import { type ZoneRow, zonePercentWords, zoneRangeWords, zoneWidth } from './zone-rows.ts'

interface ZoneTableProps {
  readonly title: string
  readonly zones: readonly ZoneRow[]
  readonly unit: string
  readonly kind: 'power' | 'heartRate'
  /** Where the strip starts and ends, in the table's unit. */
  readonly from?: number
  readonly to: number
  /** The number it follows from is being changed. */
  readonly stale?: boolean
}

/** The zones that follow from one of the rider's numbers, drawn to scale and listed. */
export function ZoneTable({ title, zones, unit, kind, from = 0, to, stale = false }: ZoneTableProps) {
  const titleId = useId()
  const Strip = kind === 'power' ? PowerStrip : HeartStrip
  return (
    <div className={classes(styles.zones, stale && styles.stale)}>
      <Text id={titleId} as="h3" size="small" tone="soft">
        {title}
      </Text>
      <Strip zones={zones} from={from} to={to} />
      <table aria-labelledby={titleId} className={styles.table}>
        <tbody>
          {zones.map((zone) => (
            <tr key={zone.zone}>
              <th scope="row">
                <span className={styles.swatch} style={colorOf(kind, zone)} aria-hidden="true" />
                <strong>Z{zone.zone}</strong> {zone.name}
              </th>
              <td>{zoneRangeWords(zone, unit)}</td>
              <td>{zonePercentWords(zone)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}

type StripProps = Required<Pick<ZoneTableProps, 'zones' | 'from' | 'to'>>

function PowerStrip({ zones, from, to }: StripProps) {
  const span = Math.max(1, to - from)
  return (
    <div className={styles.power} aria-hidden="true">
      <div className={styles.bands}>
        {zones.map((zone) => (
          <span
            key={zone.zone}
            style={{ ...colorOf('power', zone), flexGrow: Math.max(0, zoneWidth(zone, from, to)) }}
          />
        ))}
      </div>
      <div className={styles.ticks}>
        {zones.slice(1).map((zone) => (
          <span key={zone.zone} style={{ left: `${(Math.max(0, zone.from - from) / span) * 100}%` }}>
            {zone.from}
          </span>
        ))}
      </div>
    </div>
  )
}

function HeartStrip({ zones, from, to }: StripProps) {
  return (
    <div className={styles.heart} aria-hidden="true">
      {zones.map((zone) => (
        <span
          key={zone.zone}
          style={{ ...colorOf('heartRate', zone), flexGrow: Math.max(1, zoneWidth(zone, from, to)) }}
        >
          <strong>Z{zone.zone}</strong>
          {zone.to === undefined ? `${zone.from} +` : `${zone.from}–${zone.to}`}
        </span>
      ))}
    </div>
  )
}

function colorOf(kind: ZoneTableProps['kind'], { zone }: ZoneRow): CSSProperties {
  return { background: kind === 'power' ? `var(--zone-${zone})` : `var(--heart-zone-${zone})` }
}
