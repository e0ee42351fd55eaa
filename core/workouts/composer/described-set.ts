import type { ReadingPart, ReadingSet } from '../../contract/records/described-workout-records.ts'
import type { FlatDescription } from './flat-description.ts'

export const hardPct = 76

export function specPart(seconds: number | null, pct: number | null): ReadingPart {
  return { seconds, pct, toPct: null, pctLow: null, pctHigh: null, named: null, zone: null, ramp: false }
}

/** The work of one interval. */
export function intervalWork({ intervalSeconds, parts, cycles }: ReadingSet): number {
  return intervalSeconds ?? partsSeconds(parts) * (cycles ?? 1)
}

export function partsSeconds(parts: readonly ReadingPart[]): number {
  return parts.reduce((sum, part) => sum + (part.seconds ?? 0), 0)
}

export function specSetSeconds(set: ReadingSet): number {
  const count = set.count ?? 1
  return count * intervalWork(set) + (count - 1) * (set.recoverySeconds ?? 0)
}

export function highestPartPct({ parts }: ReadingSet): number {
  return Math.max(0, ...parts.map((part) => partTopPct(part)))
}

export function partTopPct({ toPct, pctHigh, pct }: ReadingPart): number {
  return Math.max(toPct ?? 0, pctHigh ?? 0, pct ?? 0)
}

/** The bounds of a stated range, or where a ramp starts and ends. */
export function rangeOf(part: ReadingPart): readonly [number, number] | undefined {
  const { pctLow, pctHigh, pct, toPct } = part
  if (pctLow !== null && pctHigh !== null) return [Math.min(pctLow, pctHigh), Math.max(pctLow, pctHigh)]
  return pct !== null && toPct !== null ? [pct, toPct] : undefined
}

export function isHardSet(set: ReadingSet): boolean {
  return highestPartPct(set) >= hardPct
}

/** How often the set is ridden in the workout. */
export function setRepeatCount({ sets, order }: FlatDescription, set: ReadingSet): number {
  return order.filter((entry) => 'set' in entry && sets[entry.set] === set).length
}
