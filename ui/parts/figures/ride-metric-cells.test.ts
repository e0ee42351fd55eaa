import { expect, it } from 'vitest'
import type { RideMetrics } from '#core/contract/records/ride-records.ts'
import { rideMetricCells } from './ride-metric-cells.ts'

const metrics: RideMetrics = {
  durationSeconds: 3725,
  powerSeconds: 3700,
  avgPowerWatts: 180,
  maxPowerWatts: 512,
  weightedPowerWatts: 200,
  effort: 0.8,
  load: 47.2,
  kilojoules: 660.4,
  distanceKm: 30,
  avgHeartRateBpm: 141.6,
  secondsInZone: [0, 0, 0, 0, 0, 0, 0],
}
const read = (...args: Parameters<typeof rideMetricCells>) =>
  rideMetricCells(...args).map(({ label, value, unit }) => [label, value, unit].filter(Boolean).join(' '))

it('tells a ride’s numbers in their order, and power only where it was measured', () => {
  expect(read(metrics, { showLoad: true, plannedLoad: 52.4 })).toEqual([
    'Weighted power 200 W',
    'Effort 0.80',
    'Load 47 of 52',
    'Energy 660 kJ',
    'Avg power 180 W',
    'Max power 512 W',
    'Avg HR 142 bpm',
    'Time 1:02:05',
  ])
  const estimate = { from: 'speed', effortLow: 0, effortHigh: 1, loadLow: 1, loadHigh: 2 } as const
  expect(read({ ...metrics, estimate }, { showLoad: true })).toEqual(['Avg HR 142 bpm', 'Time 1:02:05'])
  expect(read({ ...metrics, powerSeconds: 0 }, { showLoad: true })[0]).toBe('Avg HR 142 bpm')
  expect(read(metrics, { showLoad: false })[0]).toBe('Energy 660 kJ')
})
