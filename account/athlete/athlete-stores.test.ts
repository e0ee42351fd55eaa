import { expect, it } from 'vitest'
import type { RuleEvent, WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { BehaviourEstimate, HeartModel, ModelFit } from '#core/contract/records/estimate-records.ts'
import type { Anchor, Goal } from '#core/contract/records/goal-records.ts'
import { readRiderNumbers } from '#core/contract/settings/rider-numbers.ts'
import { createSettingsStore } from '../database/settings-store.ts'
import { openTestDatabase } from '../testing/test-database.ts'
import { createAnchorStore } from './anchor-store.ts'
import { createBehaviourEstimateReader, putBehaviourEstimate } from './behaviour-estimates.ts'
import { createGoalStore } from './goal-store.ts'
import { getModelFit, latestModelFitBefore, putModelFit } from './model-fits.ts'
import { createWeekSlotStore } from './week-slot-store.ts'

const at = '2026-10-07T10:00:00.000Z'
const times = { createdAt: at, updatedAt: at }
const idsOf = (records: readonly { readonly id: string }[]) => records.map(({ id }) => id).join(' ')

it('reads the rider’s numbers and passes over what cannot be theirs', async () => {
  const settings = createSettingsStore(await openTestDatabase())
  expect(await readRiderNumbers(settings)).toEqual({ ftpWatts: 175 })
  for (const [key, value] of Object.entries({
    ftpWatts: 212.5,
    ftpSetAt: 'soon',
    weightKg: 25,
    weightUnit: 'lb',
    clock: '13h',
  })) {
    await settings.stored.set(`athlete.${key}`, value)
  }
  expect(await readRiderNumbers(settings)).toEqual({ ftpWatts: 212.5, weightUnit: 'lb' })
})

it('keeps anchors and goals in their order', async () => {
  const db = await openTestDatabase()
  const anchors = createAnchorStore(db)
  const anchor = { kind: 'max_hr', value: 190, state: 'anchored', source: 'rider', ...times } as const
  const stored: readonly Anchor[] = [
    { ...anchor, id: 'anc_ftp', kind: 'ftp', measuredAt: at },
    { ...anchor, id: 'anc_new', low: 188, high: 192, measuredAt: '2026-10-08T10:00:00.000Z' },
    { ...anchor, id: 'anc_old', measuredAt: at },
  ]
  for (const record of [...stored].reverse()) await anchors.put(record)
  expect(await anchors.list()).toEqual(stored)

  const goals = createGoalStore(db)
  const goal: Goal = {
    id: 'gol_none',
    kind: 'event',
    targetDurations: [300, 1200],
    priority: 'A',
    endCondition: 'date',
    result: { value: 300 },
    ...times,
  }
  await goals.put(goal)
  await goals.put({ ...goal, id: 'gol_may', date: '2026-05-01' })
  await goals.put({ ...goal, id: 'gol_march', date: '2026-03-01' })
  await goals.put({ ...goal, id: 'gol_may', date: '2026-05-02', createdAt: '2027-01-01T00:00:00.000Z' })
  expect(idsOf(await goals.list())).toBe('gol_march gol_may gol_none')
  expect(await goals.get('gol_may')).toEqual({ ...goal, id: 'gol_may', date: '2026-05-02' })
  await db.execute("UPDATE goal SET result = '{'")
  expect(await goals.get('gol_none')).not.toHaveProperty('result')
  await db.execute("UPDATE goal SET target_durations = '['")
  await expect(goals.list()).rejects.toThrow('JSON')
})

it('keeps the usual week and the log of rules', async () => {
  const db = await openTestDatabase()
  const week = createWeekSlotStore(db)
  const slot: WeekSlot = { id: 'ws_1', weekday: 2, kind: 'ride', source: 'asked', ...times }
  const slots: readonly WeekSlot[] = [
    { ...slot, id: 'ws_0', weekday: 0, minutes: 45, commute: {}, longRide: 'most' },
    { ...slot, id: 'ws_2', weekday: 1, kind: 'off', commute: { out: '07:30' } },
    slot,
  ]
  for (const record of slots) await week.put(record)
  expect(await week.list()).toEqual(slots)

  const event: RuleEvent = {
    id: 're_1',
    kind: 'plan.missed',
    inputs: { days: 2 },
    action: 'shown',
    at,
    ...times,
  }
  await week.logEvent({ ...event, id: 're_2', at: '2026-10-06T10:00:00.000Z' })
  await week.logEvent(event)
  expect(await week.events(at)).toEqual([event])
})

it('gives the newest estimate of a judge, by name or version', async () => {
  const db = await openTestDatabase()
  const estimates = createBehaviourEstimateReader(db)
  const estimate = {
    id: 'be_5',
    question: 'week',
    asOf: '2026-10-07',
    evidenceHash: 'a',
    segmenter: 's@1',
    summariser: 's@1',
    judge: 'jury@5',
    policy: 'p@1',
    writer: 'w@1',
    profile: { judge: 'jury@5', asOf: '2026-10-07', days: [], notes: [] },
    usage: { tokensIn: 0, tokensOut: 0, ms: 0, usd: 0 },
    ...times,
  } satisfies BehaviourEstimate
  await putBehaviourEstimate(db, estimate)
  expect(await estimates.latest('week', 'jury')).toEqual(estimate)
  expect(await estimates.latest('week', 'jury@6')).toBeUndefined()
  expect(await estimates.latest('week', 'jur')).toBeUndefined()
})

it('passes over a model fit that it cannot read', async () => {
  const db = await openTestDatabase()
  const params: HeartModel = {
    method: 'hr_kernel.v1',
    restBpm: 60,
    bpmPerWatt: 0.4,
    driftBpmPerMinute: 0.1,
    tauSeconds: 60,
    bandBpm: 5,
    sigmaBpm: 4,
    window: { from: at, to: at, rideIds: ['ride_1'], keptSeconds: 9000 },
    recentZ: [],
  }
  const fitOf = (id: string, windowTo: string): ModelFit => ({
    id,
    kind: 'hr_response',
    method: params.method,
    params,
    windowFrom: at,
    windowTo,
    fittedAt: at,
    ...times,
  })
  const older = fitOf('mf_1', '2026-10-08T10:00:00.000Z')
  await putModelFit(db, older)
  await putModelFit(db, fitOf('mf_2', '2026-10-09T10:00:00.000Z'))
  await db.execute("UPDATE model_fit SET params = '{' WHERE id = 'mf_2'")
  expect(await latestModelFitBefore(db, 'hr_response', '2026-10-10T10:00:00.000Z')).toEqual(older)
  expect(await latestModelFitBefore(db, 'hr_response', older.windowTo)).toBeUndefined()
  expect(await getModelFit(db, 'mf_2')).toBeUndefined()
})
