import { expect, it } from 'vitest'
import { buildGoal } from '#core/training/goals/goal-record.ts'
import { answersFromGoal, type GoalStepAnswers, goalFromAnswers } from './goal-step-answers.ts'

const today = '2026-10-07'
const stored = { id: 'gol_1', now: '2026-10-07T10:00:00.000Z', today, priority: 'A' } as const

it('reads back the answers that made a goal, and makes none of what is incomplete', () => {
  const complete: GoalStepAnswers[] = [
    { answer: 'event', date: '2027-03-01', eventHours: '3_5' },
    { answer: 'number', date: '2027-01-10', ftp: 260 },
    { answer: 'fitness', date: '' },
    { answer: 'comeback', date: '' },
  ]
  for (const answers of complete) {
    const goal = buildGoal(goalFromAnswers(answers)!, stored)
    expect(answersFromGoal(goal)).toEqual(answers)
  }
  const incomplete: GoalStepAnswers[] = [
    { date: '' },
    { answer: 'event', date: '2027-03-01' },
    { answer: 'event', date: '', eventHours: '3_5' },
    { answer: 'number', date: '', ftp: 0 },
    { answer: 'just-ride', date: '' },
  ]
  expect(incomplete.map(goalFromAnswers)).toEqual(incomplete.map(() => undefined))

  const plan = { ...buildGoal({ kind: 'fitness' }, stored), kind: 'plan' } as const
  expect([answersFromGoal(plan), answersFromGoal(plan, true)]).toEqual([
    { date: '' },
    { answer: 'just-ride', date: '' },
  ])
})
