import { fourthPower } from '../../base/statistics.ts'

/**
 * The fourth-power mean of a series' rolling mean, so that hard seconds count more than easy ones.
 * Over watts this is a ride's weighted power, over percentages a workout's weighted intensity.
 */
export function weightedMean(perSecond: readonly (number | undefined)[], windowSeconds = 30): number {
  if (perSecond.length === 0) return 0
  let sum = 0
  let fourthPowers = 0
  for (let second = 0; second < perSecond.length; second += 1) {
    sum += perSecond[second] ?? 0
    if (second >= windowSeconds) sum -= perSecond[second - windowSeconds] ?? 0
    fourthPowers += fourthPower(sum / Math.min(second + 1, windowSeconds))
  }
  return (fourthPowers / perSecond.length) ** 0.25
}
