import { expect, it } from 'vitest'
import type { Workout } from '#core/contract/records/workout-records.ts'
import { findFirstRides, nearestRide } from './first-rides.ts'

function workout(name: string, minutes: number, more: Partial<Workout> = {}): Workout {
  const steps = [{ kind: 'steady', seconds: minutes * 60, pct: 58 }] as const
  const at = '2026-10-01T10:00:00.000Z'
  return {
    id: `wo_${name}`,
    name,
    description: '',
    tags: [],
    steps,
    durationSeconds: minutes * 60,
    load: 20,
    effort: 0.6,
    weightedPct: 58,
    dominantZone: 2,
    secondsInZone: [0, 0, 0, 0, 0, 0, 0],
    source: 'custom',
    sourceKey: name,
    contentHash: name,
    texts: [],
    createdAt: at,
    updatedAt: at,
    ...more,
  }
}

const library = (...all: Workout[]): Parameters<typeof findFirstRides>[0] => ({
  async list({ search = '' } = {}) {
    const items = all.filter(({ name }) => name.includes(search))
    return { items, total: items.length }
  },
  get: async (id) => all.find((one) => one.id === id),
})

it('takes the first ride from what the library has', async () => {
  const dusting = workout('Light Dusting', 30)
  const shelves = workout('Dusting the Shelves', 45)
  const cases: [Workout[], string][] = [
    [[dusting, shelves], '20 short Light Dusting, 30 Light Dusting, 45 Dusting the Shelves'],
    [[dusting], '20 short Light Dusting, 30 Light Dusting'],
    [[shelves], '20 short Dusting the Shelves, 30 short Dusting the Shelves, 45 Dusting the Shelves'],
    [[workout('Hard', 60, { dominantZone: 5 }), workout('Easy', 35)], '20 short Easy, 30 short Easy'],
    [[workout('Brief', 15), workout('Test', 25, { test: 'ramp', load: 1 })], '20 Brief'],
    [[], ''],
  ]
  for (const [workouts, expected] of cases) {
    const rides = await findFirstRides(library(...workouts))
    const words = rides.map((ride) => `${ride.minutes}${ride.short ? ' short' : ''} ${ride.name}`)
    expect(words.join(', ')).toBe(expected)
    for (const ride of rides) expect(ride.workout.durationSeconds).toBeLessThanOrEqual(ride.minutes * 60)
  }
})

it('begins with the length nearest to the usual day', async () => {
  const rides = await findFirstRides(
    library(workout('Light Dusting', 30), workout('Dusting the Shelves', 45)),
  )
  expect([undefined, 25, 40, 120].map((minutes) => nearestRide(rides, minutes)?.minutes)).toEqual([
    30, 20, 45, 45,
  ])
})
