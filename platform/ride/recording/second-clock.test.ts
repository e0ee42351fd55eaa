import { expect, it } from 'vitest'
import { createFakeClock } from '#core/testing/fake-clock.ts'
import { createSecondClock } from './second-clock.ts'

it('makes up for a busy page, and tells it from a computer that slept', async () => {
  const clock = createFakeClock(0)
  let missed = 0
  const seconds: number[] = []
  let slept = 0
  const ticks = createSecondClock(
    { now: clock.now, elapsed: () => clock.elapsed() + missed, scheduler: clock.scheduler },
    (startedAt) => seconds.push(startedAt),
    () => {
      slept += 1
    },
  )
  ticks.start()
  await clock.advance(2000)
  missed += 3300
  await clock.advance(1700)
  expect(seconds).toEqual([0, 1000, 2000, 3000, 4000, 5000, 6000])
  missed += 7000
  await clock.advance(5000)
  expect(seconds).toHaveLength(7)
  expect(slept).toBe(1)
  expect(clock.pending()).toBe(0)
})
