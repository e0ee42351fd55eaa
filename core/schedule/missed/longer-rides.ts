import { compareText } from '../../base/compare-text.ts'
import { type Day, localDateOf, weekdayOf } from '../../base/days.ts'
import type { PlanChange } from '../../contract/records/goal-records.ts'
import { trainingZoneById } from '../../workouts/catalog-zones.ts'
import { secondsOf } from '../planned-ride.ts'
import type { PlannedWish } from '../planned-wish.ts'
import { weekSlotOf } from '../usual-week.ts'
import type { MissedSituation } from './missed-situation.ts'

/** What a return from an illness changed, in the order of the rides. */
export function returnChangesSince(made: readonly PlanChange[], day: Day): PlanChange[] {
  return made
    .filter(({ rule, undoneAt, madeAt }) => rule === 'I4' && !undoneAt && localDateOf(madeAt) >= day)
    .sort((a, b) => compareText(a.date, b.date))
}

/** Makes those that are still to come as long as the rider usually has time for. */
export function longerCarefulRides(
  { ahead, week, log }: MissedSituation,
  made: readonly PlanChange[],
): PlannedWish[] {
  const since = log.illness?.back?.on
  const changes = since ? returnChangesSince(made, since) : []
  const careful = changes.filter(
    ({ after }) => after.targetScale === undefined && (trainingZoneById(after.zoneId)?.zone ?? 2) <= 2,
  )
  return careful.flatMap(({ scheduledId }): PlannedWish[] => {
    const ride = ahead.find(({ row }) => row.id === scheduledId)
    const minutes = ride && weekSlotOf(week, weekdayOf(ride.row.date))?.minutes
    if (!minutes || minutes * 60 <= secondsOf(ride)) return []
    const want = { kind: 'ride', zone: 2, seconds: minutes * 60 } as const
    return [{ row: ride.row, rule: 'I5', needs: [], reason: {}, want }]
  })
}
