import { type Day, daysBetween } from '../../base/days.ts'
import type { EventHours, EventKind, GoalMetric } from '../../contract/records/goal-records.ts'

/** A goal as the rider enters it. A started plan becomes one by itself. */
export type GoalInput =
  | {
      readonly kind: 'event'
      readonly date: Day
      readonly name?: string
      readonly eventKind?: EventKind
      readonly eventHours?: EventHours
    }
  | {
      readonly kind: 'number'
      readonly metric: GoalMetric
      readonly targetValue: number
      readonly durationSeconds?: number
      readonly backstopDate?: Day
    }
  | { readonly kind: 'fitness'; readonly endWeeks?: number }
  | { readonly kind: 'comeback' }
  | { readonly kind: 'capability' }
  | { readonly kind: 'yearly_hours'; readonly hours: number; readonly year: number }

export interface InputIssue {
  readonly code: 'too_soon' | 'too_far' | 'short' | 'invalid'
  readonly severity: 'error' | 'warning'
}

/** Why a goal was refused. */
export type GoalErrorCode = InputIssue['code'] | 'no_main' | 'past' | 'after_main' | 'not_found'

export const defaultPowerSeconds = 300

/** How far off the day of a goal is at least. */
export const soonestDays = 14
const comfortableDays = 28
const wattsLimits = [50, 2000] as const
/** Three years. */
const farthestDays = 1096

export function checkGoalInput(input: GoalInput, today: Day): InputIssue[] {
  const isTooSoon = (day: Day) => daysBetween(today, day) < soonestDays
  switch (input.kind) {
    case 'event':
      if (isTooSoon(input.date)) return [tooSoon]
      if (daysBetween(today, input.date) > farthestDays) return [tooFar]
      return daysBetween(today, input.date) < comfortableDays ? [{ code: 'short', severity: 'warning' }] : []
    case 'number': {
      const { metric, targetValue, durationSeconds = defaultPowerSeconds, backstopDate } = input
      const [least, most] = metric === 'climb_time' ? [1, Number.POSITIVE_INFINITY] : wattsLimits
      const isReachable = targetValue >= least && targetValue <= most
      if (!isReachable || !(durationSeconds >= 1 && durationSeconds <= 86_400)) return [invalid]
      return backstopDate !== undefined && isTooSoon(backstopDate) ? [tooSoon] : []
    }
    case 'yearly_hours': {
      const thisYear = Number(today.slice(0, 4))
      return isWhole(input.hours, 1, 2000) && isWhole(input.year, thisYear) ? [] : [invalid]
    }
    case 'fitness':
      return input.endWeeks === undefined || isWhole(input.endWeeks, 1, 104) ? [] : [invalid]
    default:
      return []
  }
}

const tooSoon: InputIssue = { code: 'too_soon', severity: 'error' }
const tooFar: InputIssue = { code: 'too_far', severity: 'error' }
const invalid: InputIssue = { code: 'invalid', severity: 'error' }

function isWhole(value: number, min: number, max = Number.POSITIVE_INFINITY): boolean {
  return Number.isInteger(value) && value >= min && value <= max
}
