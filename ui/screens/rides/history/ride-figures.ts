import type { Ride } from '#core/contract/records/ride-records.ts'
import { formatEffort } from '#core/words/efforts.ts'

export interface RideFigure {
  readonly label: string
  /** Absent where the ride has none. */
  readonly value?: string
  /** An estimate. */
  readonly about?: true
}

/** What a row of the history tells of a ride in numbers. */
export function rideFigures({ metrics, workoutName, ftpWatts }: Ride): readonly RideFigure[] {
  const load = String(Math.round(metrics.load))
  const effort = formatEffort(metrics.effort)
  const { avgHeartRateBpm, powerSeconds } = metrics
  // no reading is not 0 W
  if (!metrics.estimate && powerSeconds === 0) {
    const bpm = avgHeartRateBpm === undefined ? {} : { value: String(Math.round(avgHeartRateBpm)) }
    return [{ label: 'Avg HR', ...bpm }, { label: 'Load' }, { label: 'Effort' }]
  }
  if (metrics.estimate) {
    const bpm = metrics.estimate.from === 'heartRate' ? avgHeartRateBpm : undefined
    return [
      ...(bpm === undefined ? [] : [{ label: 'Avg HR', value: String(Math.round(bpm)) }]),
      { label: 'Load', value: load, about: true },
      { label: 'Effort', value: effort, about: true },
    ]
  }
  if (workoutName === undefined || !(ftpWatts > 0)) {
    return [
      { label: 'Avg W', value: String(Math.round(metrics.avgPowerWatts)) },
      { label: 'Load' },
      { label: 'Effort' },
    ]
  }
  return [
    { label: 'Weighted W', value: String(Math.round(metrics.weightedPowerWatts)) },
    { label: 'Load', value: load },
    { label: 'Effort', value: effort },
  ]
}
