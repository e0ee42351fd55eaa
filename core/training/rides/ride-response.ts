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
