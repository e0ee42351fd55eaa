import { expect, it } from 'vitest'
import { createCrashLimiter } from './crash-limiter.ts'

it('allows three reloads within ten seconds', () => {
  let at = 0
  const { allow } = createCrashLimiter(() => at)
  const allowed = [0, 4_000, 8_000, 9_999, 10_000, 13_999, 14_000].map((time) => {
    at = time
    return allow()
  })
  expect(allowed).toEqual([true, true, true, false, true, false, true])
})
