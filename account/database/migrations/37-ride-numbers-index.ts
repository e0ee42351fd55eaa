import type { Migration } from './migration.ts'

// A column behind the samples is reached through every page that they fill. What is read of all rides at once
// therefore stands in an index of its own.

export const rideNumbersIndex: Migration = {
  version: 37,
  name: 'ride_numbers_index',
  sql: `
CREATE INDEX ride_numbers ON ride (
  started_at, id, outdoor, duration_seconds, ftp_watts, weighted_power_watts, load, workout_name,
  power_seconds, avg_heart_rate_bpm, max_heart_rate_bpm, heart_rate_peak_bpm, samples_fetched, power_curve, weighted_curve,
  trainer_mode, test, response, devices
);
`,
}
