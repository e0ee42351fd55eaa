import type { PowerZoneNumber } from '#core/training/zones.ts'

/** The page's colour of a power zone, for a style. */
export function zoneColorVar(zone: PowerZoneNumber | undefined): string {
  return zone === undefined ? 'var(--zone-none)' : `var(--zone-${zone})`
}
