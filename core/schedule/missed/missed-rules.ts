import type { PlannedWish } from '../planned-wish.ts'
import { afterIllness } from './after-illness.ts'
import { easeBack } from './ease-back.ts'
import { easierWeek } from './easier-week.ts'
import { makeUpToday, makeUpWishes } from './make-up-ride.ts'
import type { MissedSituation } from './missed-situation.ts'
import { isTiredAgain, tiredRides } from './tired-rides.ts'

/** What the rules would do with the plan's next rides, as long as the reason of the time off is known. */
export function missedWishes(situation: MissedSituation): PlannedWish[] {
  const { tier, log, missed } = situation
  if (log.mode === 'ill' && log.illness?.back) return afterIllness(situation)
  if (tier === 'fortnight' || tier === 'restart') return easierWeek(situation)
  if (tier === 'days' || tier === 'week') return easeBack(situation)
  if (missed.length === 0) return []
  if (log.mode === 'tired' || isTiredAgain(situation)) return tiredRides(situation)
  const makeUp = makeUpToday(situation)
  return makeUp ? makeUpWishes(makeUp, situation) : []
}
