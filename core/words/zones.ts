import { type PowerZoneNumber, powerZones } from '../training/zones.ts'

export function zoneName(zone: PowerZoneNumber): string {
  return powerZones[zone - 1]!.name
}

/** `Z3 Tempo` */
export function zoneNumberAndName(zone: PowerZoneNumber): string {
  return `Z${zone} ${zoneName(zone)}`
}
