import type { Day } from '../../base/days.ts'
import type { EntityId } from '../../base/ids.ts'
import type { MissedChange } from '../missed/missed-proposal.ts'
import type { RuleCode } from '../rules.ts'
import type { RatedRide } from './rated-run.ts'

/** What the feel of the rider's last rides leads to: a question, or a note for `test_planned`. */
export interface FeltCard {
  readonly kind: FeltKind
  readonly changes: readonly FeltChange[]
  /** The rated rides behind it, the earliest first. */
  readonly rides: readonly RatedRide[]
  readonly harder: number
  readonly easier: number
  readonly ftp?: { readonly currentWatts: number; readonly proposedWatts: number }
  /** How the rides felt that a test is to explain. */
  readonly direction?: 'easier' | 'harder'
  readonly testDate?: Day
  /** The day of a planned test that was not ridden. */
  readonly missedOn?: Day
  /** The question about these changes among those about the plan. */
  readonly occasionId?: EntityId
}

export type FeltKind =
  'test' | 'missed_test' | 'ftp' | 'reason' | 'ease_off' | 'easier' | 'scale' | 'test_planned'

export type FeltChange = Pick<MissedChange, 'date' | 'rule' | 'before' | 'targetScale' | 'row' | 'pick'>

export const feltRules: Readonly<Record<FeltKind, RuleCode>> = {
  test: 'F7',
  missed_test: 'F7',
  ftp: 'F6',
  reason: 'F5',
  ease_off: 'F3',
  easier: 'F2',
  scale: 'F1',
  test_planned: 'F8a',
}

/** `tired`, `targets_high` and `not_sure` answer the question for the reason. */
export type FeltAnswer = 'yes' | 'no' | 'always' | 'tired' | 'targets_high' | 'not_sure'

export type FeltResult =
  | { readonly kind: 'kept' | 'nothing_near' | 'asked_ftp' }
  | { readonly kind: 'easier'; readonly dates: readonly Day[] }
  | { readonly kind: 'scaled'; readonly dates: readonly Day[]; readonly pct: number }
  | { readonly kind: 'ftp'; readonly watts: number }
  | { readonly kind: 'test'; readonly date: Day }
