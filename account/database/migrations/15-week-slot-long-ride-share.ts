import type { Migration } from './migration.ts'

export const weekSlotLongRideShare: Migration = {
  version: 15,
  name: 'week_slot_long_ride_share',
  sql: `
ALTER TABLE week_slot ADD COLUMN long_ride_share TEXT;
UPDATE week_slot SET long_ride_share = CASE long_ride WHEN 0 THEN 'no' ELSE 'most' END
  WHERE long_ride IS NOT NULL;
ALTER TABLE week_slot DROP COLUMN long_ride;
ALTER TABLE week_slot RENAME COLUMN long_ride_share TO long_ride;
`,
}
