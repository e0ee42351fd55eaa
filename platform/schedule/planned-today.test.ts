import { expect, it } from 'vitest'
import { testRide } from '#core/testing/test-ride.ts'
import { openRider } from '../testing/test-rider.ts'

it('today’s ride can be taken off, put back, ridden over midnight, replaced and given back', async () => {
  const today = '2026-10-05'
  const rider = await openRider(today)
  const { schedule, rides } = rider
  await rider.startPlan(today)
  const asPlanned = await rider.calendar(today)
  const [first] = (await rider.dayOn(today)).planned
  await schedule.removeRide(first!.id)
  expect(await rider.calendar(today, 1)).toBe('')
  await schedule.putBack(first!.id)
  expect(await rider.calendar(today)).toBe(asPlanned)

  // from half past eleven in the evening on
  const late = { startedAt: `${today}T21:30:00.000Z`, endedAt: `${today}T22:30:00.000Z` }
  await rides.save(testRide({ id: 'ride_late', workoutId: 'threshold', ...late }))
  expect(await rider.dayOn(today)).toMatchObject({
    rides: [{ id: 'ride_late' }],
    planned: [{ status: 'done', rideId: 'ride_late' }],
  })

  await rider.goTo('2026-10-07')
  const [second] = (await rider.dayOn('2026-10-07')).planned
  await rider.ride('2026-10-07')
  await schedule.replaceWithRide(second!.id, 'ride_1')
  expect(await rider.dayOn('2026-10-07')).toMatchObject({ planned: [{ status: 'done', rideId: 'ride_1' }] })
  await rides.delete('ride_1')
  expect(await rider.dayOn('2026-10-07')).toMatchObject({ rides: [], planned: [{ status: 'planned' }] })

  // ridden two days early: deleted on the day it is due, it is due on that day again
  const [third] = (await rider.dayOn('2026-10-09')).planned
  const early = { startedAt: '2026-10-07T09:00:00.000Z', endedAt: '2026-10-07T10:00:00.000Z' }
  await rides.save(testRide({ id: 'ride_early', scheduledWorkoutId: third!.id, ...early }))
  expect(await rider.calendar('2026-10-09', 1)).toBe('')
  await rider.goTo('2026-10-09')
  await rides.delete('ride_early')
  expect(await rider.calendar('2026-10-09', 1)).toBe('09 threshold')
})
