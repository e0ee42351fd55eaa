import type { Ride, RideSource } from '../contract/records/ride-records.ts'
import { formatShortDuration } from './durations.ts'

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

export const rideSourceWords: Readonly<Record<RideSource, string>> = {
  file: 'a file',
  trainerroad: 'TrainerRoad',
  zwift: 'Zwift',
  wahoo: 'Wahoo',
  garmin: 'Garmin',
  strava: 'Strava',
}

/** `45 min from Strava`, for a ride without a name. */
export function rideShortWords({ metrics, source }: Pick<Ride, 'metrics' | 'source'>): string {
  const length = formatShortDuration(metrics.durationSeconds)
  return source ? `${length} from ${rideSourceWords[source]}` : `${length} ride`
}
