import { expect, it } from 'vitest'
import { curveDurations } from '#core/training/rides/power-curve.ts'
import { curveChart, curvePath, durationAt } from './curve-chart.ts'

/** Missing durations hold nothing. */
const values = (...watts: readonly (number | null)[]) =>
  curveDurations.map((_, index) => watts[index] ?? null)
const nothing = values()

it('shows the durations that were ridden, at least to a minute', () => {
  const short = curveChart({ ride: { power: values(400, 380, 350), weighted: nothing } })
  expect(short.last).toBe(4)
  const best = { power: values(500, 450, 420, 400, 380, 360, 350, 330, 300) }
  const longer = curveChart({ ride: { power: values(400, 460, 420), weighted: nothing }, best })
  expect([longer.last, longer.records]).toEqual([8, [1]])
  expect([durationAt(longer, 0), durationAt(longer, 62), durationAt(longer, 100)]).toEqual([0, 4, 8])
})

it('keeps to a few even grid lines', () => {
  const gridOf = (...watts: readonly number[]) =>
    curveChart({ ride: { power: values(...watts), weighted: nothing } }).grid
  expect(gridOf()).toEqual([0, 10])
  expect(gridOf(337, 330, 300, 280, 220)).toEqual([100, 200, 300, 400])
  expect(gridOf(1840, 900, 300)).toEqual([0, 500, 1000, 1500, 2000])
})

it('breaks a line where a duration is missing', () => {
  const power = values(100, 100, null, 100, 100)
  const path = curvePath(power, curveChart({ ride: { power, weighted: nothing } }))
  expect(path.match(/[ML]/g)).toEqual(['M', 'L', 'M', 'L'])
})
