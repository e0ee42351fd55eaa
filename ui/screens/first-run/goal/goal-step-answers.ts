import type { Day } from '#core/base/days.ts'
import { present } from '#core/base/present.ts'
import type { EventHours, Goal } from '#core/contract/records/goal-records.ts'
import type { GoalInput } from '#core/training/goals/goal-input.ts'
import type { ChosenGoalKind } from '#core/words/goals.ts'

/** What the rider says they train for, as far as they have said it. */
export interface GoalStepAnswers {
  readonly answer?: ChosenGoalKind | 'just-ride'
  /** The day of the event, or the one by which the number is to be reached; empty without one. */
  readonly date: Day
  readonly eventHours?: EventHours
  readonly ftp?: number | undefined
}

/** Nothing while something is missing, and for a rider who has no goal. */
export function goalFromAnswers({ answer, date, eventHours, ftp }: GoalStepAnswers): GoalInput | undefined {
  switch (answer) {
    case 'event':
      return date && eventHours ? { kind: 'event', date, eventHours } : undefined
    case 'number':
      return ftp
        ? { kind: 'number', metric: 'ftp', targetValue: ftp, ...(date ? { backstopDate: date } : {}) }
        : undefined
    case 'fitness':
    case 'comeback':
      return { kind: answer }
    default:
      return undefined
  }
}

export function answersFromGoal(goal: Goal | undefined, picksOwnRides = false): GoalStepAnswers {
  if (picksOwnRides) return { answer: 'just-ride', date: '' }
  switch (goal?.kind) {
    case 'event':
      return present<GoalStepAnswers>({ answer: 'event', date: goal.date ?? '', eventHours: goal.eventHours })
    case 'number':
      return present<GoalStepAnswers>({
        answer: 'number',
        date: goal.backstopDate ?? '',
        ftp: goal.metric === 'ftp' ? goal.targetValue : undefined,
      })
    case 'fitness':
    case 'comeback':
      return { answer: goal.kind, date: '' }
    default:
      return { date: '' }
  }
}
