import { expect, it } from 'vitest'
import { createFakeClock } from '#core/testing/fake-clock.ts'
import { testRide, testSamples } from '#core/testing/test-ride.ts'
import { createRideStore } from '../../rides/ride-store.ts'
import { openTestDatabase } from '../../testing/test-database.ts'
import { untilNoRideIsLeft } from './left-ride.ts'

it('waits until the rider has settled what becomes of a ride that was cut short', async () => {
  const db = await openTestDatabase()
  const rides = createRideStore({ db })
  const clock = createFakeClock()
  const leave = () =>
    rides.saveCheckpoint({
      rideId: 'ride_1',
      startedAt: clock.now(),
      savedAt: clock.now(),
      ftpWatts: 250,
      workout: { name: 'Ride', steps: [], texts: [] },
      engine: { steps: [], elapsed: 10, paused: false, intensityPct: 100 },
      samples: testSamples(10),
    })
  const isWaiting = async (signal = new AbortController().signal) => {
    let waits = true
    void untilNoRideIsLeft(db, clock, signal).then(() => {
      waits = false
    })
    await clock.advance(10_000)
    return () => waits
  }
  await leave()
  const whileAsked = await isWaiting()
  expect(whileAsked()).toBe(true)
  await rides.clearCheckpoint()
  await clock.advance(5_000)
  expect(whileAsked()).toBe(false)

  await leave()
  await rides.save(testRide({}))
  expect((await isWaiting())()).toBe(false)
  await rides.delete('ride_1')
  expect((await isWaiting(AbortSignal.abort()))()).toBe(false)
  expect((await isWaiting())()).toBe(true)
  await clock.advance(86_400_000)
  expect((await isWaiting())()).toBe(false)
})
