import type { Migration } from './migration.ts'

export const rideOutdoor: Migration = {
  version: 8,
  name: 'ride_outdoor',
  sql: `
ALTER TABLE ride ADD COLUMN outdoor INTEGER NOT NULL DEFAULT 0;
`,
}
