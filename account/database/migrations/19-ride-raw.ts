import type { Migration } from './migration.ts'

export const rideRaw: Migration = {
  version: 19,
  name: 'ride_raw',
  sql: `
CREATE TABLE ride_raw (
  id TEXT PRIMARY KEY NOT NULL,
  ride_id TEXT NOT NULL UNIQUE REFERENCES ride (id) ON DELETE CASCADE,
  format TEXT NOT NULL,
  file_name TEXT,
  messages TEXT NOT NULL,
  created_at TEXT NOT NULL
);
`,
}
