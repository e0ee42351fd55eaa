import { sqlNowIso } from '../outbox-triggers.ts'
import type { Migration } from './migration.ts'

// A site goes on listing the rides that the rider deleted here. What the daily imports must leave alone is noted by
// the database itself, since rides are also deleted on the rider's other computers.

export const deletedRideSource: Migration = {
  version: 39,
  name: 'deleted_ride_source',
  sql: `
CREATE TABLE deleted_ride_source (
  source TEXT NOT NULL,
  source_id TEXT NOT NULL,
  deleted_at TEXT NOT NULL,
  PRIMARY KEY (source, source_id)
) WITHOUT ROWID;
CREATE TRIGGER ride_source_deleted AFTER DELETE ON ride
  WHEN OLD.source IS NOT NULL AND OLD.source_id IS NOT NULL
  BEGIN
    INSERT INTO deleted_ride_source (source, source_id, deleted_at)
      VALUES (OLD.source, OLD.source_id, ${sqlNowIso})
      ON CONFLICT (source, source_id) DO UPDATE SET deleted_at = excluded.deleted_at;
  END;
`,
}
