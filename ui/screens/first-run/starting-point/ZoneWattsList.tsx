import { type PowerZoneNumber, powerZones, powerZoneWatts } from '#core/training/zones.ts'
import { ZoneDot } from '../../../parts/marks/ZoneDot.tsx'
import styles from './ZoneWattsList.module.css'

/** The seven power zones, with their watts once there is an FTP. */
export function ZoneWattsList({ ftp }: { readonly ftp?: number | undefined }) {
  const watts = powerZoneWatts(ftp ?? 0)
  return (
    <ul className={styles.zones}>
      {powerZones.map(({ zone, name }) => (
        <li key={zone}>
          <ZoneDot zone={zone} />
          <span>{name}</span>
          <b>{watts.length > 0 && zoneWords(zone, watts)}</b>
        </li>
      ))}
    </ul>
  )
}

function zoneWords(zone: PowerZoneNumber, watts: ReturnType<typeof powerZoneWatts>): string {
  const { fromWatts, toWatts } = watts[zone - 1]!
  if (toWatts === undefined) return `over ${fromWatts - 1} W`
  return zone === 1 ? `under ${toWatts + 1} W` : `${fromWatts} to ${toWatts} W`
}
