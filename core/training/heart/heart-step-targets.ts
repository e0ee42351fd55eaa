import type { HeldTargetSetting } from '../../contract/records/checkpoint-records.ts'
import { heartRateZones } from '../zones.ts'
import { type HeartStep, heartStepPlan, heartStepPower } from './heart-step-setup.ts'
import { type BpmRange, heldHeartTarget, isHeldTargetStep } from './held-heart-target.ts'

/** What a heart-rate step asks of one rider, before it is ridden. Without a maximum heart rate only the power is known. */
export interface HeartStepTargets {
  readonly targetBpm?: number
  /** All of heart-rate zone 2. */
  readonly zone?: BpmRange
  /** Where the ride keeps the heart rate. */
  readonly range?: BpmRange
  /** The range is the rider's own and not all of zone 2. */
  readonly ownRange: boolean
  readonly startWatts: number
  readonly floorWatts: number
  readonly ceilingWatts: number
}

export function heartStepTargets(
  step: HeartStep,
  ftpWatts: number,
  maxHeartRateBpm?: number,
  heldTarget?: HeldTargetSetting,
): HeartStepTargets {
  if (!maxHeartRateBpm) {
    // the ride holds the planned power instead
    const { planWatts: startWatts, ...band } = heartStepPower(step, ftpWatts)
    return { startWatts, ...band, ownRange: false }
  }

  const zone = zoneTwo(maxHeartRateBpm)
  const held = isHeldTargetStep(step) ? heldHeartTarget(maxHeartRateBpm, heldTarget) : undefined
  const range = held?.range ?? zone
  return {
    ...heartStepPlan({ step, ftpWatts, maxHeartRateBpm, targetBpm: held?.targetBpm }),
    ...(zone ? { zone } : {}),
    ...(range ? { range } : {}),
    ownRange:
      zone !== undefined &&
      range !== undefined &&
      (range.fromBpm !== zone.fromBpm || range.toBpm !== zone.toBpm),
  }
}

function zoneTwo(maxHeartRateBpm: number): BpmRange | undefined {
  const { fromBpm, toBpm } = heartRateZones(maxHeartRateBpm)[1] ?? {}
  return fromBpm === undefined || toBpm === undefined ? undefined : { fromBpm, toBpm }
}
