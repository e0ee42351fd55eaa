import { powerZones } from '#core/training/zones.ts'
import { zoneColorVar } from '../marks/zone-color.ts'
import { logoArcs } from './logo-arcs.ts'
import { useTheme } from './theme.tsx'

/** The application's emblem: one arc for each power zone. */
export function LogoMark({ className }: { readonly className?: string | undefined }) {
  const light = useTheme() === 'light'
  return (
    <svg className={className} viewBox={light ? '100 100 824 824' : '170 170 684 684'} aria-hidden="true">
      {light && <circle cx="512" cy="512" r="412" fill="var(--night)" />}
      {powerZones.map(({ zone }, index) => (
        <path
          key={zone}
          d={logoArcs[index]}
          fill="none"
          stroke={zoneColorVar(zone)}
          strokeWidth="112"
          opacity={zone > 5 ? 0.35 : undefined}
        />
      ))}
    </svg>
  )
}
