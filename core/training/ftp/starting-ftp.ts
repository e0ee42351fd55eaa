import type { OnboardingState } from '../../contract/records/athlete-records.ts'

export interface StartingFtpRange {
  readonly low: number
  readonly high: number
  /** Their middle. */
  readonly value: number
  /** The FTP that workouts are set from. */
  readonly setFrom: number
  readonly method: 'typed.v1' | 'new_rider.v1'
}

export type NewRiderAnswers = NonNullable<OnboardingState['newRider']>

type HoursBand = NewRiderAnswers['hoursNow']

const typedShare = { low: 0.96, high: 1.03 } as const

/** What the most hours a week, then or now, can have made of a rider; what riding now adds of it. */
const hourBands: Readonly<Record<HoursBand, { readonly watts: number; readonly share: number }>> = {
  under_1: { watts: 175, share: 0 },
  '1_3': { watts: 205, share: 0.04 },
  '3_5': { watts: 235, share: 0.08 },
  more: { watts: 265, share: 0.12 },
}
/** How much of it is left since the rider last rode regularly. */
const shareLeft: Readonly<Record<NewRiderAnswers['lastRegular'], number>> = {
  never: 0.66,
  years: 0.68,
  months: 0.75,
  weeks: 0.85,
}
const maxShare = 0.85

/** How hard an easy first ride is, of an FTP: what riders are told before it, and what the ride then asks. */
export const easyRidePct = 65

export function typedFtpRange(watts: number): StartingFtpRange {
  const setFrom = Math.round(watts)
  const low = Math.round(setFrom * typedShare.low)
  const high = Math.round(setFrom * typedShare.high)
  return { low, high, value: (low + high) / 2, setFrom, method: 'typed.v1' }
}

/** The range stretched so that it holds an FTP known from elsewhere, which workouts are then set from. */
export function widenFtpRange<Range extends Pick<StartingFtpRange, 'low' | 'high' | 'value' | 'setFrom'>>(
  range: Range,
  watts: number,
): Range {
  const setFrom = Math.round(watts)
  const low = Math.min(range.low, setFrom)
  const high = Math.max(range.high, setFrom)
  return { ...range, low, high, value: (low + high) / 2, setFrom }
}

/** A careful guess: a first workout that is too easy does no harm. */
export function newRiderFtp({ lastRegular, hoursThen, hoursNow }: NewRiderAnswers): StartingFtpRange {
  const now = hourBands[hoursNow]
  const then = lastRegular === 'never' ? now : hourBands[hoursThen ?? hoursNow]
  const high = Math.max(now.watts, then.watts)
  const share = Math.min(maxShare, shareLeft[lastRegular] + now.share)
  const low = Math.floor((high * share) / 5) * 5
  return { low, high, value: (low + high) / 2, setFrom: low, method: 'new_rider.v1' }
}
