import { expect, it } from 'vitest'
import { rideDominantZone } from './ride-zone.ts'

it('a ride without a workout is told by its hard part, or by its effort where it rolled for most of the time', () => {
  const rides: [string, readonly number[], number, number | undefined][] = [
    ['hard, outside', [3600, 1300, 900, 700, 600, 800, 800], 0.92, 4],
    ['easy, over hills', [2100, 1300, 900, 400, 200, 100, 0], 0.66, 2],
    ['endurance, with uneven power', [500, 1980, 970, 150, 0, 0, 0], 0.68, 2],
    ['tempo, with uneven power', [250, 970, 1480, 760, 140, 0, 0], 0.8, 3],
    ['3 × 12 min of threshold', [900, 1200, 0, 2160, 0, 0, 0], 0.86, 4],
    ['5 × 3 min of VO2 max', [1200, 1500, 0, 0, 900, 0, 0], 0.83, 5],
    ['without power', [0, 0, 0, 0, 0, 0, 0], 0, undefined],
  ]
  for (const [name, secondsInZone, effort, zone] of rides) {
    expect(rideDominantZone(undefined, { secondsInZone, effort }), name).toBe(zone)
  }
})
