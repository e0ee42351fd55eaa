import type { OnboardingState } from '../../contract/records/athlete-records.ts'
import type { HistoryEstimate } from '../ftp/history-estimate.ts'
import type { LastRegularWeek } from '../rides/riding-history.ts'

/** What the rider answered and chose about their riding so far. */
export type BaselineChoice = NonNullable<OnboardingState['baseline']>

export type RidingPathKind = NonNullable<BaselineChoice['path']>

/** Where the rider comes from, and when their plan should hold its first ramp test. */
export interface RidingPath {
  readonly path: RidingPathKind
  readonly from: 'answer' | 'rides'
  readonly rampTest: 'not_needed' | 'ride_2' | 'end_of_week_1' | 'week_2' | 'start_of_week_2'
}

type Answer = NonNullable<BaselineChoice['lastRegular']>

/** What a number of days off says when the rider has not. */
const answersByDaysOff: readonly { readonly below: number; readonly answer: Answer }[] = [
  { below: 29, answer: 'this_month' },
  { below: 90, answer: 'one_to_three_months' },
  { below: 366, answer: 'three_to_six_months' },
  { below: Number.POSITIVE_INFINITY, answer: 'longer' },
]

export function ridingPath(input: {
  readonly lastRegular: Pick<LastRegularWeek, 'daysOff'> | undefined
  readonly ftp: Pick<HistoryEstimate, 'state'> | undefined
  readonly answer: Answer | undefined
}): RidingPath | undefined {
  const { lastRegular, ftp, answer } = input
  const hasRecentHistory = ftp !== undefined && ftp.state !== 'stale'
  if (answer) return { ...pathOf(answer, hasRecentHistory), from: 'answer' }
  const byRides = lastRegular && answersByDaysOff.find((row) => lastRegular.daysOff < row.below)
  return byRides && { ...pathOf(byRides.answer, hasRecentHistory), from: 'rides' }
}

function pathOf(answer: Answer, hasRecentHistory: boolean): Omit<RidingPath, 'from'> {
  switch (answer) {
    case 'this_month':
      return hasRecentHistory
        ? { path: 'recent_effort', rampTest: 'not_needed' }
        : { path: 'riding_no_history', rampTest: 'ride_2' }
    case 'one_to_three_months':
      return { path: 'coming_back', rampTest: 'end_of_week_1' }
    case 'three_to_six_months':
      return { path: 'coming_back', rampTest: 'week_2' }
    case 'longer':
    case 'never':
      return { path: 'new_or_inactive', rampTest: 'start_of_week_2' }
  }
}
