import { expect, it } from 'vitest'
import { daysBetween } from '#core/base/days.ts'
import type { DayRange } from '#core/contract/records/schedule-views.ts'
import { wholeCalendar } from './whole-calendar.ts'

it('reads a stretch of years in pieces that meet and that the account answers for', async () => {
  const asked: DayRange[] = []
  const { weeks } = wholeCalendar({
    async weeks(range) {
      asked.push(range)
      return []
    },
  })
  await weeks({ from: '2026-10-07', to: '2026-10-11' })
  expect(asked).toEqual([{ from: '2026-10-07', to: '2026-10-11' }])

  await weeks({ from: '2026-10-07', to: '2029-10-07' })
  const parts = asked.slice(1)
  expect([parts[0]?.from, parts.at(-1)?.to]).toEqual(['2026-10-07', '2029-10-07'])
  for (const [index, { from, to }] of parts.entries()) {
    expect(daysBetween(from, to)).toBeLessThan(400)
    if (index > 0) expect(daysBetween(parts[index - 1]!.to, from)).toBe(1)
  }
})
