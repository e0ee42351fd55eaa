import { addDays, type Day, type Instant, localDateOf } from '../../base/days.ts'
import type { EntityId } from '../../base/ids.ts'
import { present } from '../../base/present.ts'
import type { Ride, RideResponse } from '../../contract/records/ride-records.ts'
import type { EvidenceRide } from '../../contract/records/ride-views.ts'
import { calibrationSourceOf } from '../../training/rides/calibration-source.ts'
import { rideTitle } from '../../training/rides/ridden-workout.ts'
import { expectedRpe } from '../../training/rides/ride-feel.ts'
import { feltThresholds } from '../adaptation-thresholds.ts'

/** A ride that the rider said something about, beside what was expected of it. */
export interface RatedRide extends Pick<RideResponse, 'rpe' | 'legs' | 'endedWhy' | 'turnedDownWhy'> {
  readonly rideId: EntityId
  readonly startedAt: Instant
  readonly date: Day
  readonly name: string
  readonly expected?: number
  /** As a share of the FTP. */
  readonly effort: number
  readonly scheduledId?: EntityId
  readonly power?: EvidenceRide['power']
}

/** The last rated rides, and how they felt against what was expected. */
export interface RatedRun {
  readonly rides: readonly RatedRide[]
  /** How many felt at least a step harder, and easier. */
  readonly harder: number
  readonly easier: number
}

/** The rides that count today, the earliest first. */
export function ratedRides(rides: readonly Ride[], today: Day): RatedRide[] {
  const from = addDays(today, -feltThresholds.countsForDays)
  return rides.flatMap((ride) =>
    ride.response && localDateOf(ride.startedAt) >= from ? [ratedRideOf(ride)] : [],
  )
}

export function ratedRun(rated: readonly RatedRide[]): RatedRun {
  const rides = rated.filter((ride) => stepsHarder(ride) !== undefined).slice(-feltThresholds.runLength)
  const count = (isMeant: (steps: number) => boolean) =>
    rides.filter((ride) => isMeant(stepsHarder(ride) ?? 0)).length
  return { rides, harder: count((steps) => steps >= 1), easier: count((steps) => steps <= -1) }
}

function stepsHarder({ rpe, expected }: RatedRide): number | undefined {
  return rpe === undefined || expected === undefined ? undefined : rpe - expected
}

function ratedRideOf(ride: Ride): RatedRide {
  const { response, metrics, ftpWatts, test, scheduledWorkoutId: scheduledId, devices = [] } = ride
  const { durationSeconds, weightedPowerWatts, effort } = metrics
  const { rpe, rpeProposed, legs, endedWhy, turnedDownWhy } = response ?? {}
  const isTest = test !== undefined
  return present({
    rideId: ride.id,
    startedAt: ride.startedAt,
    date: localDateOf(ride.startedAt),
    name: rideTitle(ride),
    rpe,
    expected: rpeProposed ?? expectedRpe({ test: isTest, ftpWatts, weightedPowerWatts, durationSeconds }),
    effort,
    legs,
    endedWhy,
    turnedDownWhy,
    scheduledId,
    power: calibrationSourceOf(devices),
  })
}
