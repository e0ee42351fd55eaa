import type { Migration } from './migration.ts'

export const rideShape: Migration = {
  version: 11,
  name: 'ride_shape',
  sql: `
ALTER TABLE ride ADD COLUMN shape TEXT;
`,
}
