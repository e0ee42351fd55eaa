export type PowerZoneNumber = 1 | 2 | 3 | 4 | 5 | 6 | 7

/** Bounds in percent of FTP: `minPct` belongs to the zone, `maxPct` to the next. */
interface PowerZone {
  readonly zone: PowerZoneNumber
  readonly name: string
  readonly minPct: number
  readonly maxPct: number
}

interface PowerZoneRange {
  readonly zone: PowerZoneNumber
  readonly name: string
  readonly fromWatts: number
  readonly toWatts?: number
  readonly fromPct: number
  readonly toPct?: number
}

/** Bounds in percent of maximum heart rate. */
interface HeartRateZone {
  readonly zone: 1 | 2 | 3 | 4 | 5
  readonly name: string
  readonly minPct: number
  readonly maxPct: number
}

export interface HeartRateZoneRange {
  readonly zone: HeartRateZone['zone']
  readonly name: string
  readonly fromBpm: number
  readonly toBpm?: number
}

export const powerZones: readonly PowerZone[] = [
  { zone: 1, name: 'Active recovery', minPct: 0, maxPct: 55 },
  { zone: 2, name: 'Endurance', minPct: 55, maxPct: 75 },
  { zone: 3, name: 'Tempo', minPct: 75, maxPct: 90 },
  { zone: 4, name: 'Threshold', minPct: 90, maxPct: 105 },
  { zone: 5, name: 'VO2 max', minPct: 105, maxPct: 120 },
  { zone: 6, name: 'Anaerobic', minPct: 120, maxPct: 150 },
  { zone: 7, name: 'Neuromuscular', minPct: 150, maxPct: Number.POSITIVE_INFINITY },
]

export const heartRateZoneTable: readonly HeartRateZone[] = [
  { zone: 1, name: 'Recovery', minPct: 0, maxPct: 60 },
  { zone: 2, name: 'Endurance', minPct: 60, maxPct: 70 },
  { zone: 3, name: 'Tempo', minPct: 70, maxPct: 80 },
  { zone: 4, name: 'Threshold', minPct: 80, maxPct: 90 },
  { zone: 5, name: 'Maximal', minPct: 90, maxPct: Number.POSITIVE_INFINITY },
]

export function zoneOf(watts: number, ftpWatts: number): PowerZone | undefined {
  if (!(ftpWatts > 0) || !Number.isFinite(watts)) return undefined
  return rowOfPct((watts / ftpWatts) * 100)
}

export function zoneOfPct(pct: number): PowerZoneNumber {
  return rowOfPct(pct)?.zone ?? 1
}

export function powerZoneWatts(ftpWatts: number): PowerZoneRange[] {
  if (!isPositive(ftpWatts)) return []
  return powerZones.map(({ zone, name, minPct, maxPct }) => ({
    zone,
    name,
    fromWatts: firstWholeAt(minPct, ftpWatts),
    ...(Number.isFinite(maxPct) ? { toWatts: firstWholeAt(maxPct, ftpWatts) - 1 } : {}),
    fromPct: minPct,
    ...(Number.isFinite(maxPct) ? { toPct: maxPct } : {}),
  }))
}

export function heartRateZones(maxHeartRateBpm: number): HeartRateZoneRange[] {
  if (!isPositive(maxHeartRateBpm)) return []
  return heartRateZoneTable.map(({ zone, name, minPct, maxPct }) => ({
    zone,
    name,
    fromBpm: firstWholeAt(minPct, maxHeartRateBpm),
    ...(Number.isFinite(maxPct) ? { toBpm: firstWholeAt(maxPct, maxHeartRateBpm) - 1 } : {}),
  }))
}

function rowOfPct(pct: number): PowerZone | undefined {
  return powerZones.find((zone) => pct >= zone.minPct && pct < zone.maxPct)
}

function isPositive(value: number): boolean {
  return Number.isFinite(value) && value > 0
}

// multiplied before it is divided, so that 55 % of 200 is 110 and not a hair more
function firstWholeAt(pct: number, whole: number): number {
  return Math.ceil((pct * whole) / 100)
}
