import type { Migration } from './migration.ts'

export const wellnessRideToBed: Migration = {
  version: 36,
  name: 'wellness_ride_to_bed',
  sql: `
ALTER TABLE wellness_day ADD COLUMN ride_to_bed_seconds INTEGER;
ALTER TABLE wellness_day ADD COLUMN last_ride_id TEXT;
ALTER TABLE wellness_day ADD COLUMN ride_to_bed_source TEXT;
`,
}
