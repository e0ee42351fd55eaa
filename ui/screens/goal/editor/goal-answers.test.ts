import { expect, it } from 'vitest'
import { buildGoal } from '#core/training/goals/goal-record.ts'
import { type GoalAnswers, goalAnswersFrom, goalFields } from './goal-answers.ts'

const today = '2026-10-07'
const entered = { id: 'gol_1', now: '2026-10-07T10:00:00.000Z', today, priority: 'A' } as const
const none: GoalAnswers = { date: '', metric: 'ftp', backstop: '2026-12-30' }

it('reads back the answers that made a goal, so that one that was not changed is known', () => {
  const complete: GoalAnswers[] = [
    { ...none, kind: 'event', eventKind: 'gravel', date: '2027-03-01' },
    { ...none, kind: 'number', target: 260, backstop: '2027-01-10' },
    { ...none, kind: 'number', metric: 'power', target: 320 },
    { ...none, kind: 'fitness' },
  ]
  for (const answers of complete) {
    const stored = buildGoal(goalFields(answers)!, entered)
    expect(goalFields(goalAnswersFrom(stored, today))).toEqual(goalFields(answers))
  }
  const incomplete: GoalAnswers[] = [
    none,
    { ...none, kind: 'event', date: '2027-03-01' },
    { ...none, kind: 'event', eventKind: 'crit' },
    { ...none, kind: 'number' },
    { ...none, kind: 'own', target: 260 },
  ]
  expect(incomplete.map(goalFields)).toEqual(incomplete.map(() => undefined))
  const plan = { ...buildGoal({ kind: 'fitness' }, entered), kind: 'plan' } as const
  expect(goalAnswersFrom(plan, today)).toEqual(none)
})
