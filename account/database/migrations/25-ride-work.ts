import type { Migration } from './migration.ts'

export const rideWork: Migration = {
  version: 25,
  name: 'ride_work',
  sql: `
ALTER TABLE ride ADD COLUMN work TEXT;
`,
}
