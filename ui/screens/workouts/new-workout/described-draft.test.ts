import { expect, it } from 'vitest'
import type { ComposeResult } from '#core/workouts/composer/compose-workout.ts'
import { describedDraft, guessLine } from './described-draft.ts'

const composed: ComposeResult = {
  outcome: 'built',
  kind: 'threshold',
  questions: [],
  guessed: [],
  unbuilt: [],
  steps: [{ kind: 'steady', seconds: 3600, pct: 100 }],
  sets: [
    { count: 3, cycles: 1, intervalSeconds: 600, recoverySeconds: 300, parts: [{ seconds: 600, pct: 100 }] },
    { count: 1, cycles: 1, intervalSeconds: 600, recoverySeconds: 0, parts: [{ seconds: 600, pct: 60 }] },
  ],
}

it('names a described workout by its hard set, or else by its length', () => {
  const nameOf = (result: Partial<ComposeResult>) =>
    describedDraft({ ...composed, ...result }, 'words', { isAtOnce: true }).name
  expect(nameOf({})).toBe('3 × 10 min threshold')
  expect(nameOf({ sets: [], kind: 'vo2' })).toBe('1 h VO2 max')
})

it('says what Ormelo chose for the rider', () => {
  const guessed = { ...composed, guessed: ['count', 'recovery'] } as const
  expect(describedDraft(guessed, 'words', { isAtOnce: true })).toMatchObject({
    note: 'You didn’t say how many efforts, so Ormelo chose 3 × 10 min efforts at 100% of your FTP, with a warm-up and cool-down. Change any step here.',
  })
  expect(describedDraft(guessed, 'words', { isAtOnce: false })).not.toHaveProperty('note')
  expect(guessLine(guessed)).toMatch(/^Ormelo chose how many efforts and the time between efforts\. You can/)
  expect(guessLine(composed)).toBeUndefined()
})

it('says what of the rider’s words is not in the steps', () => {
  const unmet = { ...composed, unbuilt: ['standing', 'one-legged drills'], tooLongSeconds: 10_800 }
  expect(describedDraft(unmet, 'words', { isAtOnce: true })).toMatchObject({
    note: 'You asked for 3 h, and a described workout can be 2 h at most. Not in the steps: standing and one-legged drills.',
  })
})
