import type { RideWithSamples } from '#core/contract/records/ride-records.ts'

/** What the graph of a ride without a workout shows; nothing when there is nothing to draw. */
export function freeGraphTitle(ride: RideWithSamples, hasSamples: boolean): string | undefined {
  const { ftpWatts } = ride
  const { power, estimate, body } = hasSamples ? readingsOf(ride) : readingsByMetrics(ride)
  if (power) return `Power, heart rate and cadence · FTP ${ftpWatts} W`
  if (estimate) return `Estimated power · FTP ${ftpWatts} W`
  return body ? 'Heart rate and cadence' : undefined
}

function readingsOf({ samples }: RideWithSamples) {
  return {
    power: samples.some(({ powerWatts }) => powerWatts !== undefined),
    estimate: samples.some(({ estimatedWatts }) => estimatedWatts !== undefined),
    body: samples.some(({ heartRateBpm, cadenceRpm = 0 }) => heartRateBpm !== undefined || cadenceRpm > 0),
  }
}

function readingsByMetrics({ metrics }: RideWithSamples) {
  return {
    power: metrics.powerSeconds > 0,
    estimate: metrics.estimate?.from === 'speed',
    body: metrics.avgHeartRateBpm !== undefined || (metrics.avgCadenceRpm ?? 0) > 0,
  }
}
