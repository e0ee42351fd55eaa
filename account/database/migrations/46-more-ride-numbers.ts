import type { Migration } from './migration.ts'

// The index of what is read of all rides at once, with the columns that such readings had come to look up ride by ride.

export const moreRideNumbers: Migration = {
  version: 46,
  name: 'more_ride_numbers',
  sql: `
DROP INDEX ride_numbers;
CREATE INDEX ride_numbers ON ride (
  started_at, id, outdoor, duration_seconds, ftp_watts, weighted_power_watts, load, effort, seconds_in_zone,
  workout_id, workout_name, scheduled_workout_id, power_seconds, avg_heart_rate_bpm, max_heart_rate_bpm,
  heart_rate_peak_bpm, samples_fetched, power_curve, weighted_curve, trainer_mode, test, response, devices
);
`,
}
