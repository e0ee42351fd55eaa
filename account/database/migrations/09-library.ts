import type { Migration } from './migration.ts'

export const library: Migration = {
  version: 9,
  name: 'library',
  sql: `
ALTER TABLE workout ADD COLUMN collection TEXT NOT NULL DEFAULT 'library';
ALTER TABLE workout ADD COLUMN family_id TEXT;
ALTER TABLE workout ADD COLUMN rung INTEGER;
ALTER TABLE plan ADD COLUMN collection TEXT NOT NULL DEFAULT 'library';
UPDATE workout SET collection = 'legacy' WHERE owner_id IS NULL AND test IS NULL AND family_id IS NULL;
UPDATE plan SET collection = 'legacy';
CREATE INDEX workout_collection ON workout (collection);
`,
}
