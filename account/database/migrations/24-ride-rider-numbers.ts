import type { Migration } from './migration.ts'

export const rideRiderNumbers: Migration = {
  version: 24,
  name: 'ride_rider_numbers',
  sql: `
ALTER TABLE ride ADD COLUMN rider_weight_kg REAL;
ALTER TABLE ride ADD COLUMN rider_max_heart_rate_bpm INTEGER;
ALTER TABLE ride ADD COLUMN rider_resting_heart_rate_bpm INTEGER;
ALTER TABLE ride ADD COLUMN rider_threshold_heart_rate_bpm INTEGER;
`,
}
