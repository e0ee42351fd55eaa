import { expect, it } from 'vitest'
import { daysBetween } from '#core/base/days.ts'
import type { DayRange } from '#core/contract/records/schedule-views.ts'
import { anyStretch } from './any-stretch.ts'
import { openRider } from './testing/test-rider.ts'

it('reads a stretch of years in pieces that meet and that the account answers for', async () => {
  const asked: DayRange[] = []
  const read = anyStretch(async (range) => {
    asked.push(range)
    return []
  })
  await read({ from: '2026-10-07', to: '2026-10-11' })
  expect(asked).toEqual([{ from: '2026-10-07', to: '2026-10-11' }])

  await read({ from: '2026-10-07', to: '2029-10-07' })
  const parts = asked.slice(1)
  expect([parts[0]?.from, parts.at(-1)?.to]).toEqual(['2026-10-07', '2029-10-07'])
  for (const [index, { from, to }] of parts.entries()) {
    expect(daysBetween(from, to)).toBeLessThan(400)
    if (index > 0) expect(daysBetween(parts[index - 1]!.to, from)).toBe(1)
  }
})

it('reads the days of a plan that was set years before, and what has changed since', async () => {
  const { weeks, schedule } = await openRider('2026-10-05')
  const years = { from: '2024-01-01', to: '2026-12-27' }
  expect(await weeks(years)).toHaveLength(156)
  expect(await schedule.changes(years)).toEqual([])
})
