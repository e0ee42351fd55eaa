import { addDays, type Day } from '#core/base/days.ts'
import { present } from '#core/base/present.ts'
import type { EventKind, Goal } from '#core/contract/records/goal-records.ts'
import { defaultPowerSeconds, type GoalInput } from '#core/training/goals/goal-input.ts'
import { numberBackstopDays } from '#core/training/goals/goal-record.ts'
import type { ChosenGoalKind } from '#core/words/goals.ts'

/** What the rider answers, also for kinds of goal that they looked at and left again. */
export interface GoalAnswers {
  /** `own` for a rider who picks each day's ride. */
  readonly kind?: ChosenGoalKind | 'own'
  readonly eventKind?: EventKind
  /** Empty while none is picked, as is the one below. */
  readonly date: Day
  readonly metric: 'ftp' | 'power'
  /** Watts. */
  readonly target?: number | undefined
  readonly backstop: Day
}

/** Nothing while something is missing, and for a rider without a goal. */
export function goalFields(answers: GoalAnswers): GoalInput | undefined {
  const { kind, eventKind, date, metric, target, backstop } = answers
  switch (kind) {
    case 'event':
      return eventKind && date ? { kind, eventKind, date } : undefined
    case 'number':
      return target
        ? {
            kind,
            metric,
            targetValue: target,
            ...(metric === 'power' ? { durationSeconds: defaultPowerSeconds } : {}),
            ...(backstop ? { backstopDate: backstop } : {}),
          }
        : undefined
    case 'fitness':
    case 'comeback':
      return { kind }
    default:
      return undefined
  }
}

export function goalAnswersFrom(goal: Goal | undefined, today: Day): GoalAnswers {
  const none: GoalAnswers = { date: '', metric: 'ftp', backstop: addDays(today, numberBackstopDays) }
  switch (goal?.kind) {
    case 'event':
    case 'number':
    case 'fitness':
    case 'comeback':
      return present<GoalAnswers>({
        kind: goal.kind,
        eventKind: goal.eventKind,
        date: goal.date ?? none.date,
        metric: goal.metric === 'power' ? 'power' : 'ftp',
        target: goal.targetValue,
        backstop: goal.backstopDate ?? none.backstop,
      })
    default:
      return none
  }
}
