import { present } from '#core/base/present.ts'
import { clamp, maxOfPresent, meanOfPresent } from '#core/base/statistics.ts'
import type { RideSample } from '#core/contract/records/ride-records.ts'
import { type PowerZoneNumber, zoneOf } from '#core/training/zones.ts'

/** A stretch of a ride in one step of its workout. */
export interface StepSummary {
  readonly stepIndex: number
  readonly startSeconds: number
  readonly seconds: number
  /** Ridden at a target near the FTP or above it. */
  readonly work: boolean
  readonly targetWatts?: number
  readonly avgPowerWatts?: number
  readonly maxPowerWatts?: number
  /** The share of the target that was ridden, at most 2. */
  readonly ofTarget?: number
  readonly avgCadenceRpm?: number
  readonly avgHeartRateBpm?: number
  readonly zone?: PowerZoneNumber
}

const workShareOfFtp = 0.9

export function stepSummaries(samples: readonly RideSample[], ftpWatts: number): StepSummary[] {
  const summaries: StepSummary[] = []
  let start = 0
  for (let end = 1; end <= samples.length; end += 1) {
    const { stepIndex } = samples[start]!
    if (end < samples.length && samples[end]!.stepIndex === stepIndex) continue
    if (stepIndex !== undefined) summaries.push(summaryOf(stepIndex, samples.slice(start, end), ftpWatts))
    start = end
  }
  return summaries
}

function summaryOf(stepIndex: number, run: readonly RideSample[], ftpWatts: number): StepSummary {
  const target = meanOfPresent(run, ({ targetWatts }) => targetWatts)
  const power = meanOfPresent(run, ({ powerWatts }) => powerWatts)
  return present<StepSummary>({
    stepIndex,
    startSeconds: run[0]!.t,
    seconds: run.length,
    work: ftpWatts > 0 && target !== undefined && target >= workShareOfFtp * ftpWatts,
    targetWatts: rounded(target),
    avgPowerWatts: rounded(power),
    maxPowerWatts: maxOfPresent(run, ({ powerWatts }) => powerWatts),
    ofTarget: power !== undefined && target ? clamp(power / target, 0, 2) : undefined,
    avgCadenceRpm: rounded(meanOfPresent(run, ({ cadenceRpm }) => cadenceRpm)),
    avgHeartRateBpm: rounded(meanOfPresent(run, ({ heartRateBpm }) => heartRateBpm)),
    zone: target === undefined ? undefined : zoneOf(target, ftpWatts)?.zone,
  })
}

function rounded(value: number | undefined): number | undefined {
  return value === undefined ? undefined : Math.round(value)
}
