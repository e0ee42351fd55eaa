import { powerZones } from '#core/training/zones.ts'
import { zoneColorVar } from '../marks/zone-color.ts'
import { TimeBars } from './TimeBars.tsx'

export function TimeInZones(props: {
  /** Zone 1 first. */
  readonly secondsInZone: readonly number[]
  readonly totalSeconds?: number
  readonly label?: string
}) {
  const { secondsInZone, totalSeconds, label = 'Time in zones' } = props
  return (
    <TimeBars
      label={label}
      totalSeconds={totalSeconds}
      rows={powerZones.map(({ zone, name }, index) => ({
        key: zone,
        name: (
          <>
            <b>Z{zone}</b> {name}
          </>
        ),
        seconds: secondsInZone[index] ?? 0,
        color: zoneColorVar(zone),
      }))}
    />
  )
}
