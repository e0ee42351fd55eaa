import { expect, it } from 'vitest'
import { createFakeClock } from '#core/testing/fake-clock.ts'
import { createAutoSteps } from './auto-steps.ts'

it('goes on by itself while somebody watches, until the rider takes over', async () => {
  const clock = createFakeClock()
  const open = () => createAutoSteps({ count: 3, start: 0, auto: true, scheduler: clock.scheduler })
  const steps = open()
  await clock.advance(20_000)
  expect(steps.get()).toEqual({ step: 0, auto: true })
  const leave = steps.subscribe(() => {})
  await clock.advance(5000)
  expect(steps.get()).toEqual({ step: 1, auto: true })
  leave()
  await clock.advance(20_000)
  expect(steps.get().step).toBe(1)
  steps.subscribe(() => {})
  await clock.advance(20_000)
  expect(steps.get()).toEqual({ step: 2, auto: false })

  const taken = open()
  taken.subscribe(() => {})
  taken.go(-1)
  await clock.advance(20_000)
  expect(taken.get()).toEqual({ step: 0, auto: false })
})
