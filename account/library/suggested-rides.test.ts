import { expect, it } from 'vitest'
import { testRide } from '#core/testing/test-ride.ts'
import { createRideStore } from '../rides/ride-store.ts'
import { openTestDatabase } from '../testing/test-database.ts'
import { testWorkout } from '../testing/test-workout.ts'
import { findSuggestedRides } from './suggested-rides.ts'
import { createWorkoutStore } from './workout-store.ts'

it('chooses from the whole library, and knows what was ridden lately', async () => {
  const db = await openTestDatabase()
  const sources = { workouts: createWorkoutStore({ db }), rides: createRideStore({ db }) }
  const ofTwoHours = Array.from({ length: 250 }, (_, index) => testWorkout(`a${index}`, 120))
  await db.transaction(async (handle) => {
    const { upsert } = createWorkoutStore({ db: handle })
    for (const workout of [...ofTwoHours, testWorkout('z1', 60), testWorkout('z2', 60)]) await upsert(workout)
  })
  const first = async () =>
    (await findSuggestedRides(sources, { today: '2026-10-07', usualMinutes: 60 })).entries[0]
  expect(await first()).toMatchObject({ workout: { name: 'z1' }, reason: expect.stringContaining('Fits') })
  await sources.rides.save(testRide({ startedAt: '2026-10-06T10:00:00.000Z', workoutId: 'z1' }))
  expect(await first()).toMatchObject({ workout: { name: 'z2' } })
})
