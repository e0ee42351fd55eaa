import type { Migration } from './migration.ts'

export const rideEstimate: Migration = {
  version: 21,
  name: 'ride_estimate',
  sql: `
ALTER TABLE ride ADD COLUMN estimate TEXT;
`,
}
