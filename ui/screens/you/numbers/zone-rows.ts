import { heartRateZones, heartRateZoneTable, powerZoneWatts } from '#core/training/zones.ts'

/** One zone, in the unit of its table. The top zone has no end. */
export interface ZoneRow {
  readonly zone: number
  readonly name: string
  readonly from: number
  readonly to?: number
  readonly fromPct: number
  readonly toPct?: number
}

export function powerZoneRows(ftpWatts: number): ZoneRow[] {
  return powerZoneWatts(ftpWatts).map(({ fromWatts: from, toWatts: to, ...zone }) => ({
    ...zone,
    from,
    ...(to === undefined ? {} : { to }),
  }))
}

export function heartZoneRows(maxHeartRateBpm: number): ZoneRow[] {
  return heartRateZones(maxHeartRateBpm).map(({ zone, name, fromBpm, toBpm }, index) => {
    const { minPct, maxPct } = heartRateZoneTable[index]!
    const end = toBpm === undefined ? {} : { to: toBpm, toPct: maxPct }
    return { zone, name, from: fromBpm, fromPct: minPct, ...end }
  })
}

export function zoneRangeWords({ from, to }: ZoneRow, unit: string): string {
  return to === undefined ? `${from} ${unit} +` : `${from}–${to} ${unit}`
}

export function zonePercentWords({ fromPct, toPct }: ZoneRow): string {
  if (toPct === undefined) return `over ${fromPct}%`
  return fromPct === 0 ? `under ${toPct}%` : `${fromPct}–${toPct}%`
}

/** How much of the strip from `start` to `end` the zone takes, in the table's unit. */
export function zoneWidth({ from, to }: ZoneRow, start: number, end: number): number {
  return Math.min(to === undefined ? end : to + 1, end) - Math.max(from, start)
}
