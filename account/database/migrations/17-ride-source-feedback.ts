import type { Migration } from './migration.ts'

export const rideSourceFeedback: Migration = {
  version: 17,
  name: 'ride_source_feedback',
  sql: `
ALTER TABLE ride ADD COLUMN source_feedback TEXT;
`,
}
