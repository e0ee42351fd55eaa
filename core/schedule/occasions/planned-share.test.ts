import { expect, it } from 'vitest'
import type { PlanChange } from '../../contract/records/goal-records.ts'
import { changedShareOf } from './planned-share.ts'

const change = (hour: number, more: Partial<PlanChange>): PlanChange => ({
  id: `chg_${hour}`,
  kind: 'easier',
  rule: 'L10',
  date: '2026-10-07',
  scheduledId: 'sw_1',
  how: 'asked_yes',
  before: {},
  after: {},
  reason: {},
  madeAt: `2026-10-05T${hour}:00:00.000Z`,
  createdAt: '',
  updatedAt: '',
  ...more,
})
const eased = change(10, { after: { targetScale: 0.9 } })
const replaced = change(11, { after: { workoutId: 'wo_easy' } })

it.each<[string, PlanChange[], number]>([
  ['an eased ride', [eased], 0.9],
  ['an easy ride in its place', [eased, replaced], 1],
  ['the eased ride again', [eased, { ...replaced, undoneAt: '2026-10-05T12:00:00.000Z' }], 0.9],
  ['a shorter version of it', [eased, { ...replaced, kind: 'shorter' }], 0.9],
])('gives the share of the power for %s', (_, made, share) => {
  expect(changedShareOf('sw_1', made)).toBe(share)
})
