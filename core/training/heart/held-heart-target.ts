import { clamp } from '../../base/statistics.ts'
import { recordOf } from '../../base/unknown-values.ts'
import type { HeldTargetSetting } from '../../contract/records/checkpoint-records.ts'
import { heartRateZones, heartRateZoneTable } from '../zones.ts'
import type { HeartStep } from './heart-step-setup.ts'

export interface BpmRange {
  readonly fromBpm: number
  readonly toBpm: number
}

export interface HeldTarget {
  readonly targetBpm: number
  readonly range: BpmRange
  /** All of zone 2. */
  readonly zone: BpmRange
  /** The setting as far as it fits. */
  readonly choice: HeldTargetSetting
  /** How far the heart rate may stray, as a stepper offers it: first as far as the zone allows, then ever less. */
  readonly widths: readonly Pick<HeldTargetSetting, 'halfWidthBpm'>[]
}

export const defaultHeldTarget: HeldTargetSetting = { aim: 'middle' }

const aimPct = { middle: 65, upper: 67.5 } as const
const upperBandFromPct = 65
const minHalfWidthBpm = 2
const enduranceZone = heartRateZoneTable[1]!

/** Only steps aimed at zone 2 take the rider's held target. */
export function isHeldTargetStep(step: HeartStep): boolean {
  return step.pct >= enduranceZone.minPct && step.pct < enduranceZone.maxPct
}

export function heldHeartTarget(
  maxHeartRateBpm: number,
  setting: HeldTargetSetting = defaultHeldTarget,
): HeldTarget | undefined {
  const { fromBpm, toBpm } = heartRateZones(maxHeartRateBpm)[enduranceZone.zone - 1] ?? {}
  if (fromBpm === undefined || toBpm === undefined) return undefined
  const { aim } = setting
  const zone = { fromBpm, toBpm }
  const bpmOf = (pct: number) => Math.round((pct * maxHeartRateBpm) / 100)
  const targetBpm = bpmOf(aimPct[aim])
  const band = aim === 'middle' ? zone : { fromBpm: bpmOf(upperBandFromPct), toBpm }
  const widest = Math.min(targetBpm - band.fromBpm, band.toBpm - targetBpm)
  const widths: Pick<HeldTargetSetting, 'halfWidthBpm'>[] = [{}]
  for (let halfWidthBpm = widest; halfWidthBpm >= minHalfWidthBpm; halfWidthBpm -= 1)
    widths.push({ halfWidthBpm })
  if (setting.halfWidthBpm === undefined || widest < minHalfWidthBpm) {
    return { targetBpm, range: band, zone, choice: { aim }, widths }
  }
  const halfWidthBpm = clamp(setting.halfWidthBpm, minHalfWidthBpm, widest)
  const range = { fromBpm: targetBpm - halfWidthBpm, toBpm: targetBpm + halfWidthBpm }
  return { targetBpm, range, zone, choice: { aim, halfWidthBpm }, widths }
}

export function isHeldTargetSetting(value: unknown): value is HeldTargetSetting {
  const setting = recordOf(value)
  if (setting?.aim !== 'middle' && setting?.aim !== 'upper') return false
  const { halfWidthBpm } = setting
  return (
    halfWidthBpm === undefined ||
    (Number.isInteger(halfWidthBpm) && (halfWidthBpm as number) >= minHalfWidthBpm)
  )
}
