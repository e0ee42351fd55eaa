import { fourthPower } from '../../base/statistics.ts'
import type { RideCurves, RideSample } from '../../contract/records/ride-records.ts'

/** The durations of every stored curve, in its order. */
export const curveDurations = [1, 5, 15, 30, 60, 120, 180, 300, 600, 1200, 1800, 3600, 7200, 10_800] as const
export type CurveDuration = (typeof curveDurations)[number]

const rollingSeconds = 30

/** The best mean and the best weighted power for each duration. Weighted power needs at least 30 s. */
export function powerCurve(samples: readonly RideSample[]): RideCurves {
  if (!samples.some((sample) => sample.powerWatts !== undefined)) return bestOfCurves([])
  const power = runningSums(samples.length, (second) => samples[second]!.powerWatts ?? 0)
  const fourthPowers = runningSums(samples.length, (second) => {
    const seconds = Math.min(second + 1, rollingSeconds)
    return fourthPower((power[second + 1]! - power[second + 1 - seconds]!) / seconds)
  })
  return {
    power: curveDurations.map((seconds) => {
      const best = bestWindow(power, seconds)
      return best === undefined ? null : Math.round(best / seconds)
    }),
    weighted: curveDurations.map((seconds) => {
      const best = seconds < rollingSeconds ? undefined : bestWindow(fourthPowers, seconds)
      return best === undefined ? null : Math.round((best / seconds) ** 0.25)
    }),
  }
}

/** The best of several rides at every duration; null where none has one. */
export function bestOfCurves(curves: readonly RideCurves[]): RideCurves {
  const best = (list: keyof RideCurves) =>
    curveDurations.map((_, index) => {
      let highest: number | null = null
      for (const curve of curves) {
        const watts = curve[list][index]
        if (typeof watts === 'number' && (highest === null || watts > highest)) highest = watts
      }
      return highest
    })
  return { power: best('power'), weighted: best('weighted') }
}

export function hasPowerCurve(curves: RideCurves | undefined): boolean {
  return curves?.power.some((watts) => watts !== null) ?? false
}

/** Entry n holds the sum of the first n values. */
function runningSums(count: number, valueAt: (index: number) => number): Float64Array {
  const sums = new Float64Array(count + 1)
  for (let index = 0; index < count; index += 1) sums[index + 1] = sums[index]! + valueAt(index)
  return sums
}

function bestWindow(sums: Float64Array, seconds: number): number | undefined {
  let best: number | undefined
  for (let end = seconds; end < sums.length; end += 1) {
    const sum = sums[end]! - sums[end - seconds]!
    if (best === undefined || sum > best) best = sum
  }
  return best
}
