import { sqlNowIso } from '../outbox-triggers.ts'
import type { Migration } from './migration.ts'

export const rideFiles: Migration = {
  version: 23,
  name: 'ride_files',
  sql: `
ALTER TABLE ride ADD COLUMN heart_rate_peak_bpm INTEGER;
ALTER TABLE ride ADD COLUMN power_histogram TEXT;
ALTER TABLE ride ADD COLUMN route TEXT;
ALTER TABLE ride ADD COLUMN samples_on_server INTEGER NOT NULL DEFAULT 0;
ALTER TABLE ride ADD COLUMN samples_used_at TEXT;

-- what follows is no change of the rider's: while this key stands, nothing is queued for the server
INSERT INTO sync_state (key, value, updated_at) VALUES ('applying', '1', ${sqlNowIso})
  ON CONFLICT (key) DO UPDATE SET value = excluded.value;
UPDATE ride SET samples_on_server = 1
  WHERE samples_fetched = 0
    OR (EXISTS (SELECT 1 FROM sync_state WHERE key = 'userId')
      AND id NOT IN (SELECT row_id FROM sync_outbox WHERE entity = 'ride'));
UPDATE ride SET samples_used_at = updated_at WHERE samples_fetched = 1;
DELETE FROM sync_state WHERE key = 'applying';
`,
}
