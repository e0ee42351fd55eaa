import type { Ride } from '#core/contract/records/ride-records.ts'
import { hasLoad } from '#core/training/rides/ridden-workout.ts'
import { formatEffort } from '#core/words/efforts.ts'

export interface RideFigure {
  readonly label: string
  /** Absent where the ride has none. */
  readonly value?: string
  /** An estimate. */
  readonly about?: true
}

/** What a row of the history tells of a ride in numbers. */
export function rideFigures(ride: Ride): readonly RideFigure[] {
  const { metrics } = ride
  const { estimate, avgHeartRateBpm, powerSeconds } = metrics
  const load = whole('Load', metrics.load)
  const effort = { label: 'Effort', value: formatEffort(metrics.effort) }
  if (estimate) {
    const bpm = estimate.from === 'heartRate' ? avgHeartRateBpm : undefined
    return [
      ...(bpm === undefined ? [] : [whole('Avg HR', bpm)]),
      { ...load, about: true },
      { ...effort, about: true },
    ]
  }
  if (hasLoad(ride)) return [whole('Weighted W', metrics.weightedPowerWatts), load, effort]
  // no reading is not 0 W
  const reading = powerSeconds > 0 ? whole('Avg W', metrics.avgPowerWatts) : whole('Avg HR', avgHeartRateBpm)
  return [reading, { label: 'Load' }, { label: 'Effort' }]
}

function whole(label: string, value: number | undefined): RideFigure {
  return value === undefined ? { label } : { label, value: String(Math.round(value)) }
}
