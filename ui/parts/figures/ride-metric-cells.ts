import type { RideMetrics } from '#core/contract/records/ride-records.ts'
import { formatClock } from '#core/words/durations.ts'

/** The label is also the cell's key. */
export interface MetricCell {
  readonly label: string
  readonly value: string
  readonly unit?: string
}

export interface MetricOptions {
  /** False for a ride without a workout or an FTP: there is nothing to weigh it by. */
  readonly showLoad: boolean
  readonly plannedLoad?: number | undefined
}

/** A ride in numbers. Power that is only estimated is told elsewhere, with how sure it is. */
export function rideMetricCells(
  metrics: RideMetrics,
  { showLoad, plannedLoad }: MetricOptions,
): readonly MetricCell[] {
  const isMeasured = metrics.estimate === undefined && metrics.powerSeconds > 0
  const load = whole(
    'Load',
    metrics.load,
    plannedLoad === undefined ? undefined : `of ${Math.round(plannedLoad)}`,
  )
  return [
    ...(showLoad && isMeasured
      ? [
          whole('Weighted power', metrics.weightedPowerWatts, 'W'),
          { label: 'Effort', value: metrics.effort.toFixed(2) },
          load,
        ]
      : []),
    ...(isMeasured
      ? [
          whole('Energy', metrics.kilojoules, 'kJ'),
          whole('Avg power', metrics.avgPowerWatts, 'W'),
          whole('Max power', metrics.maxPowerWatts, 'W'),
        ]
      : []),
    ...measured('Avg HR', metrics.avgHeartRateBpm, 'bpm'),
    ...measured('Max HR', metrics.maxHeartRateBpm, 'bpm'),
    ...measured('Avg cadence', metrics.avgCadenceRpm, 'rpm'),
    { label: 'Time', value: formatClock(metrics.durationSeconds) },
  ]
}

function whole(label: string, value: number, unit: string | undefined): MetricCell {
  return { label, value: String(Math.round(value)), ...(unit === undefined ? {} : { unit }) }
}

function measured(label: string, value: number | undefined, unit: string): readonly MetricCell[] {
  return value === undefined ? [] : [whole(label, value, unit)]
}
