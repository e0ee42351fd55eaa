import { expect, it } from 'vitest'
import { createFakeClock } from '../testing/fake-clock.ts'
import { atEveryMidnight } from './at-midnight.ts'
import { localDateOf, localMidnightIso } from './days.ts'

const hour = 3_600_000

it.each([
  ['a day of 23 hours', '2026-03-29', 23],
  ['a day of 25 hours', '2026-10-25', 25],
  ['any other', '2026-10-07', 24],
])('knows each day as it begins, after %s too', async (_, day, hours) => {
  const clock = createFakeClock(Date.parse(localMidnightIso(day)))
  const begun: string[] = []
  const cancel = atEveryMidnight(clock, () => begun.push(localDateOf(clock.now())))
  await clock.advance(hours * hour - 1)
  expect(begun).toEqual([])
  await clock.advance(1000)
  expect(begun).toHaveLength(1)
  await clock.advance(24 * hour)
  expect(new Set([day, ...begun]).size).toBe(3)
  cancel()
  expect(clock.pending()).toBe(0)
})

it('notices a midnight that the computer slept through soon after it woke', async () => {
  const clock = createFakeClock()
  const begun: string[] = []
  const cancel = atEveryMidnight(clock, () => begun.push(localDateOf(clock.now())))
  await clock.advance(hour)
  clock.turn(20 * hour)
  await clock.advance(30_000)
  expect(begun).toEqual(['2026-10-08'])
  cancel()
})
