import type { RideMetrics } from '#core/contract/records/ride-records.ts'
import { MetricList } from './MetricList.tsx'
import { type MetricOptions, rideMetricCells } from './ride-metric-cells.ts'

export function RideMetricsGrid({ metrics, ...options }: MetricOptions & { readonly metrics: RideMetrics }) {
  return <MetricList cells={rideMetricCells(metrics, options)} />
}
