import type { Migration } from './migration.ts'

export const weekSlotRide: Migration = {
  version: 20,
  name: 'week_slot_ride',
  sql: `
ALTER TABLE week_slot ADD COLUMN time_of_day TEXT;
UPDATE week_slot SET time_of_day = kind, kind = 'ride' WHERE kind NOT IN ('off', 'ride');
`,
}
