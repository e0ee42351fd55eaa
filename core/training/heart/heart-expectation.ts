import type { HeartModel } from '../../contract/records/estimate-records.ts'

/** The heart rate that the rider's model expects at this second of a ride. */
export interface HeartExpectation {
  readonly expectedBpm: number
  /** How far off counts as usual. */
  readonly bandBpm: number
  readonly residualBpm?: number
}

interface HeartKernelTracker {
  push(watts: number | undefined, second: number, actualBpm: number | undefined): HeartExpectation | undefined
}

/** The heart follows the power late: with each second the smoothed power moves this share of the way. */
export function smoothingShare(tauSeconds: number): number {
  return 1 - Math.exp(-1 / tauSeconds)
}

export function expectedHeartRate(
  model: Pick<HeartModel, 'restBpm' | 'bpmPerWatt' | 'driftBpmPerMinute'>,
  smoothedWatts: number,
  second: number,
  maxHrBpm?: number,
): number {
  const bpm = model.restBpm + model.bpmPerWatt * smoothedWatts + (model.driftBpmPerMinute * second) / 60
  return maxHrBpm ? Math.min(bpm, maxHrBpm) : bpm
}

/** Follows one ride; its samples are pushed in order, those of a resumed ride first. */
export function heartKernelTracker(
  model: Pick<
    HeartModel,
    'restBpm' | 'bpmPerWatt' | 'driftBpmPerMinute' | 'tauSeconds' | 'bandBpm' | 'maxHrBpm'
  >,
): HeartKernelTracker {
  const share = smoothingShare(model.tauSeconds)
  let smoothed: number | undefined
  return {
    push(watts, second, actualBpm) {
      if (watts !== undefined && Number.isFinite(watts)) {
        smoothed = smoothed === undefined ? watts : (1 - share) * smoothed + share * watts
      }
      if (smoothed === undefined) return undefined
      const expectedBpm = expectedHeartRate(model, smoothed, second, model.maxHrBpm)
      return {
        expectedBpm,
        bandBpm: model.bandBpm,
        ...(actualBpm !== undefined && actualBpm > 0 ? { residualBpm: actualBpm - expectedBpm } : {}),
      }
    },
  }
}
