import { maxOfPresent, meanOfPresent, roundTo } from '../../base/statistics.ts'
import type { RideMetrics, RideSample } from '../../contract/records/ride-records.ts'
import { loadOf } from '../workouts/workout-metrics.ts'
import { powerZones, zoneOf } from '../zones.ts'
import { weightedMean } from './weighted-mean.ts'

export function rideMetrics(samples: readonly RideSample[], ftpWatts: number): RideMetrics {
  // seconds without power count as 0 W here, but not in the average
  const weightedPower = weightedMean(samples.map((sample) => sample.powerWatts))
  const effort = ftpWatts > 0 ? weightedPower / ftpWatts : 0
  const secondsInZone = powerZones.map(() => 0)
  let powerSeconds = 0
  let joules = 0
  let km = 0
  for (const { powerWatts, speedKph } of samples) {
    km += (speedKph ?? 0) / 3600
    if (powerWatts === undefined) continue
    powerSeconds += 1
    joules += powerWatts
    const zone = zoneOf(powerWatts, ftpWatts)
    if (zone) secondsInZone[zone.zone - 1]! += 1
  }
  const maxHeartRate = maxOfPresent(samples, (sample) => sample.heartRateBpm)
  const avgHeartRate = meanOfPresent(samples, (sample) => sample.heartRateBpm)
  const avgCadence = meanOfPresent(samples, (sample) => sample.cadenceRpm)
  return {
    durationSeconds: samples.length,
    powerSeconds,
    avgPowerWatts: powerSeconds > 0 ? Math.round(joules / powerSeconds) : 0,
    maxPowerWatts: maxPowerOf(samples),
    weightedPowerWatts: Math.round(weightedPower),
    effort: roundTo(effort, 3),
    load: roundTo(loadOf(samples.length, effort), 1),
    kilojoules: roundTo(joules / 1000, 1),
    distanceKm: roundTo(km, 2),
    secondsInZone,
    ...(avgHeartRate === undefined ? {} : { avgHeartRateBpm: Math.round(avgHeartRate) }),
    ...(maxHeartRate === undefined ? {} : { maxHeartRateBpm: maxHeartRate }),
    ...(avgCadence === undefined ? {} : { avgCadenceRpm: Math.round(avgCadence) }),
  }
}

export function maxPowerOf(samples: readonly RideSample[]): number {
  return maxOfPresent(samples, (sample) => sample.powerWatts) ?? 0
}
