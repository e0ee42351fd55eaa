import { type Day, localDateOf } from '../../base/days.ts'
import type { RuleAction, RuleEvent } from '../../contract/records/athlete-records.ts'
import type { MissedAsk } from './missed-proposal.ts'

/** What was answered beside the changes themselves: about one time off, and nothing else. */
export interface AnsweredAsk {
  readonly ask: string
  readonly about: string
  readonly action: RuleAction
  readonly on: Day
}

/** The event's fields are named here, where they are read again. */
export function askFigures(ask: MissedAsk['kind'], about: string): RuleEvent['inputs'] {
  return { ask, about }
}

export function answeredAsks(events: readonly RuleEvent[]): AnsweredAsk[] {
  return events.flatMap(({ kind, action, at, inputs: { ask, about } }) =>
    kind === 'plan.missed' && typeof ask === 'string' && typeof about === 'string'
      ? [{ ask, about, action, on: localDateOf(at) }]
      : [],
  )
}
