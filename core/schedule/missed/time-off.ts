import { type Day, daysBetween } from '../../base/days.ts'
import type { Ride } from '../../contract/records/ride-records.ts'
import type { CalendarWeekDay } from '../../contract/records/schedule-views.ts'
import { timeOffThresholds } from '../adaptation-thresholds.ts'
import { isPlanRide, type PlannedRide, plannedRideOf } from '../planned-ride.ts'
import type { TimeOffTier } from './missed-proposal.ts'

/** How long the rider has been off the bike, and what they missed. */
export interface TimeOff {
  /** Days since the last ride, 99 without any. */
  readonly gap: number
  readonly tier: TimeOffTier
  /** The planned rides missed since the last ride, the earliest first. */
  readonly missed: readonly PlannedRide[]
  /** Those missed before it too. */
  readonly missedLately: readonly PlannedRide[]
}

/** Stands for a rider who has never ridden. */
export const noRideGap = 99

const { weekGapDays, fortnightGapDays, restartGapDays, askGapDays, minRideSeconds } = timeOffThresholds

export function timeOffOf(
  days: readonly CalendarWeekDay[],
  lastRideOn: Day | undefined,
  today: Day,
): TimeOff {
  const gap = lastRideOn === undefined ? noRideGap : Math.max(0, daysBetween(lastRideOn, today))
  const missedLately = days
    .filter(({ date, rides, planBreak }) => date < today && !planBreak && !rides.some(endsTimeOff))
    .flatMap(({ planned }) => planned)
    .filter((row) => isPlanRide(row) && row.status === 'planned')
    .map(plannedRideOf)
  return {
    gap,
    tier: lastRideOn === undefined ? 'carry_on' : tierOf(gap),
    missed: missedLately.filter(({ row }) => row.date > (lastRideOn ?? '')),
    missedLately,
  }
}

/** A few minutes on the bike are no ride. */
export function endsTimeOff({ metrics }: Pick<Ride, 'metrics'>): boolean {
  return metrics.durationSeconds >= minRideSeconds
}

function tierOf(gap: number): TimeOffTier {
  if (gap >= restartGapDays) return 'restart'
  if (gap >= fortnightGapDays) return 'fortnight'
  if (gap >= weekGapDays) return 'week'
  return gap >= askGapDays ? 'days' : 'carry_on'
}
