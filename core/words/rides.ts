import type { Ride, RideSource } from '../contract/records/ride-records.ts'
import { formatShortDuration } from './durations.ts'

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

/** How much a ride has of a workout that it didn’t go through. */
export function cutShortWords({
  endedEarly,
  plannedSeconds = 0,
  metrics,
}: Pick<Ride, 'endedEarly' | 'plannedSeconds' | 'metrics'>): string {
  const [ridden = 0, planned = 0] = [metrics.durationSeconds, plannedSeconds].map((seconds) =>
    Math.round(seconds / 60),
  )
  // who went back rode some of it twice
  if (ridden >= planned) return 'Cut short'
  const how = endedEarly ? 'Stopped at' : 'Rode'
  return `${how} ${ridden || formatShortDuration(metrics.durationSeconds)} of ${planned} min`
}
