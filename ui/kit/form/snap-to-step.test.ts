import { expect, it } from 'vitest'
import { snapToStep } from './snap-to-step.ts'

it('lands on exact steps within the range', () => {
  const tenths = { min: 0, max: 1, step: 0.1 }
  expect([0.3 + 0.1 - 0.1, 0.7000001, 2, -1].map((value) => snapToStep(value, tenths))).toEqual([
    0.3, 0.7, 1, 0,
  ])
  expect(snapToStep(33, { min: 20, max: 120, step: 5 })).toBe(35)
})
