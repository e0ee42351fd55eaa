import { expect, it } from 'vitest'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import { testRide, testSamples } from '#core/testing/test-ride.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import { createScheduleStore, type ScheduleRows } from '../schedule/schedule-store.ts'
import { openTestDatabase } from '../testing/test-database.ts'
import { backfillCurves } from './backfill-curves.ts'
import { createRidePlanLink } from './ride-plan-link.ts'
import { createRideStore } from './ride-store.ts'
import { createRidesService } from './rides-service.ts'

const now = () => '2026-10-07T12:00:00.000Z'
const planned = (id: string, fields: Partial<ScheduledWorkout> = {}): ScheduledWorkout => ({
  id,
  date: '2026-10-07',
  position: 0,
  status: 'planned',
  activity: 'cycling',
  name: '',
  description: '',
  createdAt: now(),
  updatedAt: now(),
  ...fields,
})

const open = async (rows: Partial<ScheduleRows> = {}) => {
  const db = await openTestDatabase()
  const errors: unknown[] = []
  const onUnreadable = (_id: string, error: unknown) => errors.push(error)
  const storesOn = (handle: SqlAccess) => {
    const store = createScheduleStore({ db: handle, onUnreadable })
    const link = createRidePlanLink({
      rows: { ...store, ...rows },
      now,
      onError: (error) => errors.push(error),
    })
    return { store, link, rides: createRideStore({ db: handle }), joinTwin: async () => {} }
  }
  const { rides, store } = storesOn(db)
  const together = (work: (stores: ReturnType<typeof storesOn>) => Promise<void>) =>
    db.transaction((handle) => work(storesOn(handle)))
  const fetchSamples = async () => ({ samples: testSamples(60) })
  return {
    db,
    rides,
    rows: store,
    errors,
    service: createRidesService({ rides, together, fetchSamples, now }),
  }
}

it('marks the planned workout done that a ride completed', async () => {
  const rows = [
    planned('sw_1', { workoutId: 'wo_1' }),
    planned('sw_2', { status: 'done', rideId: 'ride_other' }),
  ]
  const updates: unknown[] = []
  const { rides, service, errors } = await open({
    get: async (id) => rows.find((row) => row.id === id),
    plannedOn: async (day, workoutId) => rows.find((row) => row.date === day && row.workoutId === workoutId),
    update: async (...update) => {
      updates.push(update)
      throw new Error('The calendar is gone.')
    },
  })
  const steps = [{ kind: 'steady', seconds: 100, pct: 80 }] as const
  await service.save(testRide({ id: 'ride_short', workoutId: 'wo_1', steps }))
  await service.save(testRide({ id: 'ride_taken', scheduledWorkoutId: 'sw_2' }))
  await service.save(testRide({ id: 'ride_gone', scheduledWorkoutId: 'sw_3' }))
  expect(updates).toEqual([])
  expect(await rides.get('ride_short')).toMatchObject({ scheduledWorkoutId: 'sw_1' })
  expect(await rides.get('ride_gone')).not.toHaveProperty('scheduledWorkoutId')

  // the ride is stored, whatever becomes of the calendar
  await service.save(testRide({ id: 'ride_done', workoutId: 'wo_1' }))
  expect(updates).toEqual([['sw_1', { status: 'done', rideId: 'ride_done', date: '2026-10-07' }, now()]])
  expect(errors).toHaveLength(1)
  expect(await rides.get('ride_done')).toMatchObject({ scheduledWorkoutId: 'sw_1' })
})

it('keeps a ride together with its planned day, or neither', async () => {
  const { db, rides, service, rows } = await open()
  await rows.put(planned('sw_1', { workoutId: 'wo_1' }))
  // as the end of the process would between two writes
  await db.execute(`CREATE TRIGGER the_end BEFORE UPDATE ON scheduled_workout
    BEGIN SELECT RAISE(ROLLBACK, 'The power is gone.'); END`)
  await expect(service.save(testRide({ workoutId: 'wo_1' }))).rejects.toThrow('The power is gone.')
  expect(await rides.get('ride_1')).toBeUndefined()

  await db.execute('DROP TRIGGER the_end')
  await service.save(testRide({ workoutId: 'wo_1' }))
  expect(await rows.get('sw_1')).toMatchObject({ status: 'done', rideId: 'ride_1' })
})

it('does one planned workout, however often the ride is saved', async () => {
  const { rides, service, rows } = await open()
  for (const id of ['sw_1', 'sw_2']) await rows.put(planned(id, { workoutId: 'wo_1' }))
  const ride = testRide({ workoutId: 'wo_1' })
  await service.save(ride)
  await service.save(ride)
  expect(await rides.get('ride_1')).toMatchObject({ scheduledWorkoutId: 'sw_1' })
  expect((await rows.rowsBetween('2026-10-07', '2026-10-07')).map(({ status }) => status)).toEqual([
    'done',
    'planned',
  ])
})

it('puts power spikes back, with samples from the server when they are kept there', async () => {
  const { rides, service } = await open()
  const powerSpikes = { spikes: [{ start: 5, seconds: 1, peakWatts: 205 }] }
  await rides.save(testRide({ powerSpikes, samples: [], metrics: testRide().metrics }))
  expect(await service.setSpikesRestored('ride_1', true)).toMatchObject({ metrics: { maxPowerWatts: 206 } })
  expect(await rides.get('ride_1')).toMatchObject({ powerSpikes: { ...powerSpikes, restored: true } })
  expect((await service.samples('ride_1')).samples).toHaveLength(60)
})

it('refuses in words what cannot be done', async () => {
  const { rides, service } = await open()
  await rides.save(testRide())
  const response = { answeredAt: now() }
  await expect(service.rename('ride_1', 'x')).rejects.toThrow(
    'Only a ride brought in from a site or a file can be renamed.',
  )
  await expect(service.setResponse('ride_2', response)).rejects.toThrow('That ride is not here any more.')
  await expect(service.samples('ride_2')).rejects.toThrow('This ride is no longer in your account.')
  await expect(service.setSpikesRestored('ride_1', true)).rejects.toThrow('no power spikes')
})

it('works out the curves of rides that have none', async () => {
  const { rides } = await open()
  for (let ride = 0; ride < 5; ride += 1) await rides.save(testRide({ id: `ride_${ride}` }))
  const log: string[] = []
  const options = { store: rides, batch: 2, log: (line: string) => log.push(line) }
  expect(await backfillCurves({ ...options, stopped: () => false })).toBe(5)
  expect((await rides.bestCurve({})).power[0]).toBe(206)
  expect(await backfillCurves({ ...options, stopped: () => false })).toBe(0)
  expect(log).toEqual(['rides: 5 curves back-filled', 'rides: 0 curves back-filled'])
})
