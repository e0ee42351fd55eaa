import { addDays } from '../../base/days.ts'
import { easierRides, tempoZone } from '../easier-ride.ts'
import type { PlannedWish } from '../planned-wish.ts'
import { firstHardRideScaled } from './ease-back.ts'
import { type MissedSituation, missedReason } from './missed-situation.ts'

/** After weeks off, seven days of easy riding that end with a tempo ride at most. */
export function easierWeek(situation: MissedSituation): PlannedWish[] {
  const { ahead, today, week } = situation
  const rides = ahead.filter(({ row }) => row.date < addDays(today, 7))
  const easier = easierRides('L13', missedReason(situation), week)
  const eased = rides.flatMap(
    (ride) => (ride === rides.at(-1) ? easier.upToZone(ride, tempoZone) : easier.easy(ride)) ?? [],
  )
  return [...eased, ...firstHardRideScaled(situation, rides)]
}
