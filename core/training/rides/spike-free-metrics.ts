import type {
  PowerSpike,
  PowerSpikes,
  RideCurves,
  RideMetrics,
  RideSample,
} from '../../contract/records/ride-records.ts'
import { powerCurve } from './power-curve.ts'
import { findPowerSpikes, repairPowerSpikes } from './power-spikes.ts'
import { maxPowerOf, rideMetrics } from './ride-metrics.ts'

interface SpikeFreeMetrics {
  readonly metrics: RideMetrics
  readonly curves: RideCurves
  readonly powerSpikes?: PowerSpikes
}

const maxSpikes = 200

/** What a new ride is stored with: spikes set neither its maximum power nor its curves. */
export function metricsWithSpikes(
  samples: readonly RideSample[],
  ftpWatts: number,
  referenceWatts?: number,
): SpikeFreeMetrics {
  const metrics = rideMetrics(samples, ftpWatts)
  const spikes = findPowerSpikes(samples, { referenceWatts }).slice(0, maxSpikes)
  if (spikes.length === 0) return { metrics, curves: powerCurve(samples) }
  return { ...withPowerOf(metrics, repairPowerSpikes(samples, spikes)), powerSpikes: { spikes } }
}

/** The same numbers after the rider put the spikes back, or took them out again. */
export function recomputeForSpikes(
  ride: { readonly metrics: RideMetrics; readonly powerSpikes?: PowerSpikes | undefined },
  samples: readonly RideSample[],
  restored: boolean,
): Required<SpikeFreeMetrics> {
  if (!ride.powerSpikes) throw new Error('This ride has no power spikes to put back.')
  const spikes: readonly PowerSpike[] = ride.powerSpikes.spikes
  return restored
    ? { ...withPowerOf(ride.metrics, samples), powerSpikes: { spikes, restored } }
    : { ...withPowerOf(ride.metrics, repairPowerSpikes(samples, spikes)), powerSpikes: { spikes } }
}

function withPowerOf(metrics: RideMetrics, samples: readonly RideSample[]) {
  return { metrics: { ...metrics, maxPowerWatts: maxPowerOf(samples) }, curves: powerCurve(samples) }
}
