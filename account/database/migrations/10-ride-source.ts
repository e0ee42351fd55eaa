import type { Migration } from './migration.ts'

export const rideSource: Migration = {
  version: 10,
  name: 'ride_source',
  sql: `
ALTER TABLE ride ADD COLUMN source TEXT;
ALTER TABLE ride ADD COLUMN source_id TEXT;
CREATE INDEX ride_source ON ride (source, source_id);
`,
}
