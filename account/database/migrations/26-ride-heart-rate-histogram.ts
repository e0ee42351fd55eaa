import type { Migration } from './migration.ts'

export const rideHeartRateHistogram: Migration = {
  version: 26,
  name: 'ride_heart_rate_histogram',
  sql: `
ALTER TABLE ride ADD COLUMN heart_rate_histogram TEXT;
`,
}
