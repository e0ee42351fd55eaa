import type { Instant } from '../../base/days.ts'
import { present } from '../../base/present.ts'
import type { RideResponse } from '../../contract/records/ride-records.ts'

export type RideAnswers = Partial<Pick<RideResponse, 'rpe' | 'legs' | 'room' | 'endedWhy' | 'turnedDownWhy'>>

/** Adds what the rider has just answered to what they answered before. */
export function mergeRideResponse(
  previous: RideResponse | undefined,
  answers: RideAnswers,
  options: {
    readonly now: Instant
    /** The rider came back to the questions after the ride's own review. */
    readonly later: boolean
    readonly rpeProposed?: number | undefined
  },
): RideResponse {
  const { rpe, legs, room, endedWhy, turnedDownWhy } = answers
  return present({
    ...previous,
    answeredAt: previous?.answeredAt ?? options.now,
    editedAt: previous && options.later ? options.now : previous?.editedAt,
    ...present({ rpe, legs, room, endedWhy, turnedDownWhy }),
    // the expectation first shown is the one the answers are read against
    rpeProposed: previous?.rpeProposed ?? options.rpeProposed,
  })
}

/** What two places know of a ride's answers, as one. Where they differ, what was answered last holds. */
export function newestResponse(
  one: RideResponse | undefined,
  other: RideResponse | undefined,
): RideResponse | undefined {
  if (!one || !other) return one ?? other
  return lastAnswerAt(one) > lastAnswerAt(other) ? { ...other, ...one } : { ...one, ...other }
}

function lastAnswerAt({ answeredAt, editedAt = answeredAt }: RideResponse): Instant {
  return editedAt
}
