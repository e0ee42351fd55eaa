import { present } from '#core/base/present.ts'
import type { RideWithSamples } from '#core/contract/records/ride-records.ts'
import { fitFileName, rideToFit } from '#platform/ride/recording/ride-to-fit.ts'

/** The ride as a file that other training software reads. */
export function rideFile(ride: RideWithSamples): { readonly name: string; readonly bytes: Uint8Array } {
  const { samples, metrics, ftpWatts, workoutName, outdoor } = ride
  const startedAt = Date.parse(ride.startedAt)
  return {
    name: fitFileName(startedAt, workoutName),
    bytes: rideToFit(
      present({
        startedAt,
        endedAt: Date.parse(ride.endedAt),
        samples,
        metrics,
        ftpWatts,
        name: workoutName,
        outdoor,
        timezoneOffsetMinutes: -new Date(startedAt).getTimezoneOffset(),
      }),
    ),
  }
}
