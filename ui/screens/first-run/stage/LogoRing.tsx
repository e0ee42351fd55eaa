import { powerZones } from '#core/training/zones.ts'
import { zoneColorVar } from '../../../parts/marks/zone-color.ts'
import { logoArcs } from '../../../parts/theme/logo-arcs.ts'
import styles from './LogoRing.module.css'

/** The emblem, whose arcs light up one after another whenever it appears. */
export function LogoRing() {
  return (
    <svg className={styles.ring} viewBox="212 212 600 600" aria-hidden="true">
      {powerZones.map(({ zone }, index) => (
        <path
          key={zone}
          d={logoArcs[index]}
          fill="none"
          stroke={zoneColorVar(zone)}
          strokeWidth="112"
          style={{ animationDelay: `${250 + index * 200}ms` }}
        />
      ))}
    </svg>
  )
}
