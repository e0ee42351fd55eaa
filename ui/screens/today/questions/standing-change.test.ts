import { expect, it } from 'vitest'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'
import { standingChange } from './standing-change.ts'

const today = '2026-10-07'
const friday = '2026-10-09'
const change = { id: 'pch_1', how: 'standing', scheduledId: 'sw_1', date: friday, after: {} } as PlanChange

it.each<[string, Partial<ScheduledWorkout> | undefined, boolean]>([
  ['planned', { status: 'planned', date: friday }, true],
  ['skipped since', { status: 'skipped', date: friday }, false],
  ['put on another day since', { status: 'planned', date: '2026-10-10' }, false],
])('tells of the change of a ride that is %s: %j', (_, row, isTold) => {
  const told = standingChange([change], () => row as ScheduledWorkout, today, '2026-10-07T08:00:00.000Z')
  expect(told !== undefined).toBe(isTold)
})
