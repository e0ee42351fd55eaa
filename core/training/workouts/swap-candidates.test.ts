import { expect, it } from 'vitest'
import { type SwapChoice, similarWorkouts, swapTarget, swapWindow } from './swap-candidates.ts'
import { workoutDistance } from './workout-distance.ts'
import type { WorkoutMetrics } from './workout-metrics.ts'

const planned: WorkoutMetrics = {
  durationSeconds: 3600,
  effort: 0.8,
  load: 64,
  weightedPct: 80,
  secondsInZone: [600, 1200, 1800, 0, 0, 0, 0],
  dominantZone: 3,
}
const same: SwapChoice = { length: 'same', effort: 'same' }

it('the search window follows the choice and widens away from no change', () => {
  const cases: [Partial<WorkoutMetrics>, SwapChoice, boolean, number[]][] = [
    [{}, same, false, [2880, 4500, 0.74, 0.86]],
    [{}, same, true, [2520, 4950, 0.71, 0.89]],
    [{}, { length: 'shorter', effort: 'easier' }, false, [1800, 3240, 0.55, 0.77]],
    [{}, { length: 'shorter', effort: 'easier' }, true, [900, 3420, 0.425, 0.785]],
    [{}, { length: 'shorter', effort: 'same', maxSeconds: 2700 }, false, [1620, 2700, 0.74, 0.86]],
    [{}, { length: 'shorter', effort: 'same', maxSeconds: 1200 }, false, [1080, 1800, 0.74, 0.86]],
    [{}, { length: 'longer', effort: 'harder' }, true, [3780, 9000, 0.815, 1.175]],
    [
      { durationSeconds: 100, effort: 0.4 },
      { length: 'shorter', effort: 'easier' },
      false,
      [60, 90, 0.3, 0.37],
    ],
  ]
  for (const [more, choice, widened, expected] of cases) {
    const window = swapWindow({ ...planned, ...more }, choice, widened)
    expect(Object.values(window).map((value) => Number(value.toFixed(9)))).toEqual(expected)
  }
})

it('the nearest six come first, equal ones by name and id', () => {
  const candidate = (id: string, name: string, more: Partial<WorkoutMetrics> = {}) => ({
    ...planned,
    ...more,
    id,
    name,
  })
  expect(workoutDistance(planned, planned, swapTarget(planned, same))).toBe(0)
  const candidates = [
    candidate('far', 'a', { durationSeconds: 4400 }),
    candidate('b2', 'Éveil'),
    candidate('b1', 'eveil'),
    candidate('a', 'Zest'),
    candidate('other-zone', 'a', { dominantZone: 4 }),
    candidate('too-long', 'a', { durationSeconds: 4501 }),
    candidate('too-hard', 'a', { effort: 0.87 }),
    candidate('no-load', 'a', { load: 0 }),
  ]
  const idsOf = (...args: Parameters<typeof similarWorkouts<(typeof candidates)[number]>>) =>
    similarWorkouts(...args).map((workout) => workout.id)
  expect(idsOf(candidates, planned, same)).toEqual(['b1', 'b2', 'a', 'far', 'other-zone'])
  expect(idsOf(candidates, planned, same, { widened: true, limit: 9 })).toContain('too-long')
  expect(idsOf(Array(9).fill(candidates[1]), planned, same).length).toBe(6)
  expect(idsOf(candidates, { ...planned, load: 0 }, same)).toEqual([])
})
