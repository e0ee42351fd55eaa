import type { RideSample } from '../../contract/records/ride-records.ts'
import { cleanHeartRate, heartRateLimits } from '../heart/heart-rate-cleaning.ts'

const wattsPerBin = 5
const lastPowerBin = 600

/** Seconds in each band of 5 W; the last band holds everything from 3000 W. */
export function powerHistogramOf(samples: readonly RideSample[]): number[] {
  const counts: number[] = []
  for (const { powerWatts } of samples) {
    if (powerWatts === undefined || !Number.isFinite(powerWatts) || powerWatts < 0) continue
    countIn(counts, Math.min(Math.floor(powerWatts / wattsPerBin), lastPowerBin))
  }
  return counts
}

/** Seconds at each heart rate from 30 bpm. */
export function heartRateHistogramOf(samples: readonly RideSample[]): number[] {
  const counts: number[] = []
  for (const bpm of cleanHeartRate(samples)) {
    if (bpm !== undefined) countIn(counts, Math.round(bpm) - heartRateLimits.min)
  }
  return counts
}

function countIn(counts: number[], bin: number): void {
  while (counts.length <= bin) counts.push(0)
  counts[bin]! += 1
}
