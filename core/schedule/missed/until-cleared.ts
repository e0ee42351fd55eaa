import { addDays } from '../../base/days.ts'
import { timeOffThresholds } from '../adaptation-thresholds.ts'
import { easierRides } from '../easier-ride.ts'
import type { PlannedWish } from '../planned-wish.ts'
import { type MissedSituation, missedReason } from './missed-situation.ts'

/** An injured rider who may ride easily keeps the days and the lengths of their hard rides. */
export function easyUntilCleared(situation: MissedSituation): PlannedWish[] {
  const end = addDays(situation.today, timeOffThresholds.injuryDays)
  const easier = easierRides('J2', missedReason(situation))
  return situation.ahead
    .filter(({ effort, row }) => effort === 'hard' && row.date < end)
    .flatMap((ride) => easier.easy(ride) ?? [])
    .map((wish) => ({ ...wish, needs: [] }))
}
