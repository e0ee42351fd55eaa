import type { Ride } from '../../contract/records/ride-records.ts'

interface NamedRide {
  readonly workoutName?: string
}

interface EndedRide {
  readonly endedEarly?: boolean
  readonly test?: { readonly result?: unknown }
}

export function rideTitle(ride: NamedRide): string {
  return ride.workoutName ?? 'Free ride'
}

/** Ended before its workout was over. A test that gave its result did all it was for. */
export function isCutShort(ride: EndedRide): boolean {
  return ride.endedEarly === true && ride.test?.result === undefined
}

/** Whether a ride's load and effort are told: without power, or for a free ride, they say nothing. */
export function hasLoad({
  workoutName,
  ftpWatts,
  metrics,
}: Pick<Ride, 'workoutName' | 'ftpWatts' | 'metrics'>): boolean {
  const hasPower = metrics.powerSeconds > 0 || metrics.estimate !== undefined
  return hasPower && workoutName !== undefined && ftpWatts > 0
}
