import type { RuleEvent, RuleKind } from '../../contract/records/athlete-records.ts'
import type { DayVerdict } from '../../contract/records/estimate-records.ts'
import type { DayChange } from '../day-change.ts'
import type { ReadingProvenance } from './weekday-reading.ts'

/** A change of the usual week, put to the rider. */
export interface WeekQuestion {
  readonly kind: WeekQuestionKind
  readonly weekday: number
  /** How many rides speak for it. */
  readonly count: number
  /** What they were counted among, or where the reading of the day comes from. */
  readonly evidence:
    | { readonly provenance: ReadingProvenance }
    | { readonly of: number; readonly longerThanMinutes?: number }
  readonly probability: number
  readonly basis: DayVerdict['freshness']['basis']
  readonly oldYear?: number
  readonly judge: string
  readonly change: Partial<DayChange>
  /** Two readings of one day that disagree. */
  readonly answers?: readonly WeekAnswer[]
  readonly inputs: RuleEvent['inputs']
}

export interface WeekAnswer {
  readonly judge: string
  readonly probability: number
  readonly change: Partial<DayChange>
}

export const weekQuestionKinds = [
  'week.fill',
  'week.new_day',
  'week.dropped_day',
  'week.longer',
  'week.eat_before',
  'week.disagree',
] as const satisfies readonly RuleKind[]
export type WeekQuestionKind = (typeof weekQuestionKinds)[number]

/** A day that the rider never set is only offered beside their schedule. */
export function isAskedByItself({ kind }: Pick<RuleEvent, 'kind'>): boolean {
  return kind !== 'week.fill'
}
