import type { RideSample, RideWithSamples } from '../contract/records/ride-records.ts'
import { rideMetrics } from '../training/rides/ride-metrics.ts'

const startedAt = '2026-10-07T10:00:00.000Z'

export function testSamples(seconds: number, from = 0): RideSample[] {
  return Array.from({ length: seconds }, (_, index) => {
    const t = from + index
    return {
      t,
      timestamp: Date.parse(startedAt) + t * 1000,
      powerWatts: 200 + (t % 7),
      heartRateBpm: 140 + (t % 5),
      cadenceRpm: 90,
      stepIndex: 0,
    }
  })
}

/** A minute's ride. */
export function testRide(fields: Partial<RideWithSamples> = {}): RideWithSamples {
  const samples = fields.samples ?? testSamples(60)
  return {
    id: 'ride_1',
    startedAt,
    endedAt: '2026-10-07T10:01:00.000Z',
    createdAt: '2026-10-07T10:01:00.000Z',
    updatedAt: '2026-10-07T10:01:00.000Z',
    ftpWatts: 250,
    endedEarly: false,
    metrics: rideMetrics(samples, 250),
    samples,
    ...fields,
  }
}
