import { present } from '../../base/present.ts'
import { isCount, isNumber, recordOf } from '../../base/unknown-values.ts'
import {
  type BaselineSource,
  baselineSources,
  type RideLoadEstimate,
  type RideMetrics,
} from '../records/ride-records.ts'
import { invalidRide, must, objectOf, optional } from './field-checks.ts'

export function parseRideMetrics(value: unknown): RideMetrics {
  const metrics = objectOf(value, 'metrics is not an object')
  const number = (name: keyof RideMetrics) => must(metrics[name], isNumber, `metrics.${name} is not a number`)
  const optionalNumber = (name: keyof RideMetrics) => optional(metrics[name], () => number(name))
  return present({
    durationSeconds: number('durationSeconds'),
    powerSeconds: number('powerSeconds'),
    avgPowerWatts: number('avgPowerWatts'),
    maxPowerWatts: number('maxPowerWatts'),
    weightedPowerWatts: number('weightedPowerWatts'),
    effort: number('effort'),
    load: number('load'),
    kilojoules: number('kilojoules'),
    distanceKm: number('distanceKm'),
    secondsInZone: sevenCounts(metrics.secondsInZone),
    avgHeartRateBpm: optionalNumber('avgHeartRateBpm'),
    maxHeartRateBpm: optionalNumber('maxHeartRateBpm'),
    avgCadenceRpm: optionalNumber('avgCadenceRpm'),
    estimate: estimateOf(metrics.estimate),
  })
}

function sevenCounts(value: unknown): readonly number[] {
  const isSeven = Array.isArray(value) && value.length === 7 && value.every((count) => isCount(count))
  return isSeven ? [...value] : invalidRide('metrics.secondsInZone is not seven counts')
}

/** An estimate that is not whole is no reason to refuse the ride. */
function estimateOf(value: unknown): RideLoadEstimate | undefined {
  const estimate = recordOf(value)
  if (!estimate) return undefined
  const { from, effortLow, effortHigh, loadLow, loadHigh } = estimate
  if (from !== 'speed' && from !== 'heartRate') return undefined
  if (!isNumber(effortLow) || !isNumber(effortHigh) || !isNumber(loadLow) || !isNumber(loadHigh)) {
    return undefined
  }
  const positive = (number: unknown) => (isNumber(number) && number >= 0 ? number : undefined)
  return present({
    from,
    effortLow,
    effortHigh,
    loadLow,
    loadHigh,
    avgPowerWatts: positive(estimate.avgPowerWatts),
    riderKg: positive(estimate.riderKg),
    maxHeartRateBpm: positive(estimate.maxHeartRateBpm),
    restingHeartRateBpm: positive(estimate.restingHeartRateBpm),
    thresholdHeartRateBpm: positive(estimate.thresholdHeartRateBpm),
    maxHeartRateFrom: sourceOf(estimate.maxHeartRateFrom),
    restingHeartRateFrom: sourceOf(estimate.restingHeartRateFrom),
    thresholdHeartRateFrom: sourceOf(estimate.thresholdHeartRateFrom),
    thresholdHeartRateRides: positive(estimate.thresholdHeartRateRides) || undefined,
  })
}

function sourceOf(value: unknown): BaselineSource | undefined {
  return baselineSources.find((source) => source === value)
}
