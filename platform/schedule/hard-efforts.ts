import type { MissedSituation } from '#core/schedule/missed/missed-situation.ts'
import { hardZoneOf } from '#core/training/workouts/hard-zone.ts'
import type { AccountAccess } from '../account-access.ts'

/**
 * After an illness or an injury, a ride that is easy as a whole counts as hard as the efforts that it holds. Only its
 * workout tells of them.
 */
export async function withHardEfforts(
  situation: MissedSituation,
  workouts: Pick<AccountAccess['workouts'], 'get'>,
): Promise<MissedSituation> {
  const { log, ahead } = situation
  const isCareful = log.mode === 'ill' || log.mode === 'injured' || log.injury?.level === 'easy_only'
  if (!isCareful) return situation
  const rides = ahead.map(async (planned) => {
    const { row, ride } = planned
    const workout = row.workoutId ? await workouts.get(row.workoutId) : undefined
    const zone = workout && hardZoneOf(workout)
    return zone && zone > ride.zone ? { ...planned, ride: { ...ride, zone } } : planned
  })
  return { ...situation, ahead: await Promise.all(rides) }
}
