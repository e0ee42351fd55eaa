import { expect, it } from 'vitest'
import { checkRecord } from '#core/contract/records/check-record.ts'
import { PushChange, SyncChange } from '#core/contract/records/sync-records.ts'
import { testRide, testSamples } from '#core/testing/test-ride.ts'
import { createSettingsStore } from '../database/settings-store.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import { createRideStore } from '../rides/ride-store.ts'
import { openTestDatabase } from '../testing/test-database.ts'
import { testWorkout } from '../testing/test-workout.ts'
import { createSyncRows } from './sync-rows.ts'

const at = '2026-10-07T10:00:00.000Z'
const later = '2026-10-08T10:00:00.000Z'
const dates = { createdAt: at, updatedAt: later }
const { samples: _, ...ride } = testRide()

/** One row of every kind, with the fields that are kept in another form than they travel in. */
const rows: Readonly<Record<PushChange['entity'], object>> = {
  athlete: {
    ftpWatts: 250,
    ftpSetAt: at,
    weightKg: 70.5,
    weightUnit: 'lb',
    clock: '12h',
    siteImports: { zwift: { completedAt: at } },
    week: { preset: 'changed' },
    onboarding: { seenAt: at, 'seen.strapCheck': at },
    zone: 'Europe/Paris',
  },
  workout: testWorkout('row', 10, { ownerId: 'usr_1', basedOnId: 'wo_1', author: 'Me', updatedAt: later }),
  ride: {
    ...ride,
    updatedAt: later,
    source: 'zwift',
    sourceId: '7',
    workoutName: 'Hills',
    steps: [{ kind: 'steady', seconds: 60, pct: 65 }],
    scheduledWorkoutId: 'sw_1',
    outdoor: true,
    shape: [200, null],
    shapeSeconds: 60,
    riderWeightKg: 70,
    trainerMode: 'erg',
    powerSpikes: { spikes: [{ start: 1, seconds: 1, peakWatts: 2000 }], restored: true },
    route: [
      [48.1, 2.1],
      [48.2, 2.2],
    ],
    work: [{ startSeconds: 0, seconds: 60, targetWatts: 200 }],
    response: { answeredAt: at, rpe: 3 },
    sourceFeedback: { site: 'zwift', felt: 'hard' },
    curves: { power: Array(14).fill(200), weighted: Array(14).fill(null) },
  },
  plan_schedule: {
    planId: 'pln_1',
    planName: 'Base',
    startDate: '2026-10-05',
    weekdays: [0, 2],
    weekCount: 4,
    segments: [{ fromSlot: 0, from: '2026-10-05', weekdays: [0, 2] }],
  },
  scheduled_workout: {
    scheduleId: 'sch_1',
    slot: 0,
    date: '2026-10-05',
    position: 1,
    status: 'done',
    activity: 'cycling',
    name: 'Hills',
    description: '',
    rideId: 'ride_1',
  },
  calendar_break: { name: 'Away', start: '2026-10-05', end: '2026-10-09', mode: 'shift' },
  week_slot: { weekday: 2, kind: 'ride', minutes: 60, source: 'asked', commute: { out: '08:00' } },
  rule_event: { kind: 'plan.missed', inputs: { days: 2 }, action: 'shown', at },
  anchor: { kind: 'max_hr', value: 190, state: 'anchored', source: 'rider', measuredAt: at },
  goal: { kind: 'event', targetDurations: [300], priority: 'A', endCondition: 'date', result: { value: 3 } },
  wellness_correction: { provider: 'oura', day: '2026-10-05', reason: 'other', note: 'Ill' },
  plan_change: {
    kind: 'moved',
    how: 'rider',
    rule: 'rider',
    reason: { days: 1 },
    date: '2026-10-05',
    before: { date: '2026-10-05' },
    after: { date: '2026-10-06' },
    madeAt: at,
  },
  standing_yes: { kind: 'moved', on: false, setAt: at, setFrom: 'settings' },
  model_fit: {
    kind: 'hr_response',
    method: 'hr_kernel.v1',
    params: {
      method: 'hr_kernel.v1',
      restBpm: 60,
      bpmPerWatt: 0.3,
      driftBpmPerMinute: 0.1,
      tauSeconds: 60,
      bandBpm: 5,
      sigmaBpm: 3,
      window: { from: at, to: at, rideIds: ['ride_1'], keptSeconds: 60 },
      recentZ: [1],
    },
    windowFrom: at,
    windowTo: at,
    fittedAt: at,
  },
}

async function put(db: SqlAccess, entity: string, id: string, row: object): Promise<void> {
  const change = checkRecord(SyncChange, { entity, op: 'upsert', id, updatedAt: later, row })
  if (!change.ok) throw new Error(JSON.stringify(change.issues))
  await createSyncRows(db, () => {}).apply(db, change.value)
}

it.each(Object.keys(rows) as PushChange['entity'][])(
  'keeps a row of the server as it came: %s',
  async (entity) => {
    const db = await openTestDatabase()
    const id = entity === 'athlete' ? 'usr_1' : 'row'
    const row =
      entity === 'athlete' ? { ...rows.athlete, updatedAt: later } : { ...dates, ...rows[entity], id }
    await put(db, entity, id, row)
    const synced = createSyncRows(db, () => {})
    const { updatedAt: __, ...athlete } = row as { readonly updatedAt: string }
    const expected = entity === 'athlete' ? athlete : row
    const sent = await synced.read(entity, id, 'usr_1')
    expect(sent).toMatchObject({ entity, id, op: 'upsert', updatedAt: later, row: expected })
    expect(checkRecord(PushChange, sent)).toMatchObject({ ok: true })
    expect(await synced.updatedAt(db, entity, id)).toBe(entity === 'athlete' ? undefined : later)
  },
)

it('a ride that comes again keeps what the server does not have', async () => {
  const db = await openTestDatabase()
  const rides = createRideStore({ db })
  const heart = { none: 'strap' } as const
  await rides.save(testRide({ shape: [200], shapeSeconds: 60, trainerMode: 'erg', heart }))
  await put(db, 'ride', 'ride_1', { ...ride, workoutName: 'Renamed', heart: { none: 'test' } })
  const kept = { workoutName: 'Renamed', shape: [200], shapeSeconds: 60, trainerMode: 'erg', heart }
  expect(await rides.get('ride_1')).toMatchObject({ ...kept, samples: testSamples(60) })
  // the server has worked the ride out anew, from other samples
  const estimate = { from: 'speed', effortLow: 1, effortHigh: 2, loadLow: 1, loadHigh: 2 }
  await put(db, 'ride', 'ride_1', { ...ride, metrics: { ...ride.metrics, estimate } })
  expect(await rides.get('ride_1')).toMatchObject({ samples: [] })
})

it('a number that the server has no more goes, and a choice that it does not know stays', async () => {
  const db = await openTestDatabase()
  const { stored } = createSettingsStore(db)
  await put(db, 'athlete', 'usr_1', { ...rows.athlete, updatedAt: later })
  await put(db, 'athlete', 'usr_1', { ftpWatts: 240, updatedAt: later })
  const values = ['ftpWatts', 'ftpSetAt', 'weightKg', 'clock'].map((name) => stored.get(`athlete.${name}`))
  expect(await Promise.all(values)).toEqual([240, undefined, undefined, '12h'])
  await stored.set('athlete.weightKg', null)
  const sent = await createSyncRows(db, () => {}).read('athlete', 'usr_1', 'usr_1')
  expect(sent).toMatchObject({ row: { weightKg: null } })
})

it('a row that cannot be read is not taken for one that is gone', async () => {
  const db = await openTestDatabase()
  const { read } = createSyncRows(db, () => {})
  for (const [entity, column] of [
    ['ride', 'samples'],
    ['model_fit', 'params'],
    ['plan_schedule', 'weekdays'],
    ['goal', 'target_durations'],
  ] as const) {
    expect(await read(entity, 'row', 'usr_1')).toBeUndefined()
    await put(db, entity, 'row', { ...dates, ...rows[entity], id: 'row' })
    await db.execute(`UPDATE ${entity} SET ${column} = 'no'`)
    if (entity === 'ride') await db.execute('UPDATE ride SET samples_fetched = 1, samples_on_server = 0')
    await expect(read(entity, 'row', 'usr_1'), entity).rejects.toThrow()
  }
})
