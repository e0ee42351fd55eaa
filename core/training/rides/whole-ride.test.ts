import { expect, it } from 'vitest'
import { rideLimits } from '../../contract/records/limits.ts'
import type { RideSample } from '../../contract/records/ride-records.ts'
import { workedMs } from '../../testing/worked-ms.ts'
import { fitRideHeartResponse } from '../heart/heart-response.ts'
import { workIntervals } from '../workouts/work-intervals.ts'
import { ridePowerShape } from './power-shape.ts'
import { heartRateHistogramOf, powerHistogramOf } from './ride-histograms.ts'
import { metricsWithSpikes } from './spike-free-metrics.ts'

it('a ride of 24 hours is worked through in a moment', () => {
  const samples: RideSample[] = Array.from({ length: rideLimits.samples }, (_, t) => ({
    t,
    timestamp: t * 1000,
    powerWatts: 200 + Math.round(80 * Math.sin(t / 50)) + (t % 5000 === 0 ? 1500 : 0),
    targetWatts: 220,
    heartRateBpm: 140 + Math.round(10 * Math.sin((t - 30) / 50)),
    stepIndex: Math.floor(t / 300),
  }))
  const started = workedMs()
  const { metrics, powerSpikes } = metricsWithSpikes(samples, 250)
  const parts = [workIntervals(samples, 250), ridePowerShape(samples), powerHistogramOf(samples)]
  const fit = fitRideHeartResponse(samples, 250)
  expect(heartRateHistogramOf(samples).length).toBe(121)
  // far above what it takes, far below what a walk over the ride for each of its seconds would
  expect(workedMs() - started).toBeLessThan(3000)
  expect([metrics.durationSeconds, powerSpikes?.spikes.length]).toEqual([86_400, 18])
  expect(parts.map((part) => part.length)).toEqual([100, 120, 357])
  expect(fit?.keptSeconds).toBeGreaterThan(85_000)
})
