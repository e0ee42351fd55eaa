import type { Migration } from './migration.ts'

// A ride from outside has the same id on every computer that reads its file. The id of one that the rider deleted is
// used up: the server would delete the ride again. And where two computers had the ride before they met, the name that
// it came with tells which of them gave it another.

export const ridesOfOneFile: Migration = {
  version: 42,
  name: 'rides_of_one_file',
  sql: `
CREATE TABLE deleted_ride (id TEXT PRIMARY KEY) WITHOUT ROWID;
CREATE TRIGGER ride_deleted AFTER DELETE ON ride
  BEGIN
    INSERT INTO deleted_ride (id) VALUES (OLD.id) ON CONFLICT DO NOTHING;
  END;
ALTER TABLE ride ADD COLUMN original_name TEXT;
`,
}
