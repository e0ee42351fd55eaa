import type { Migration } from './migration.ts'

// Lists and searches read a few short columns of every workout. Those stand here together, in the usual order, apart
// from the steps that fill the rows.

export const workoutListIndex: Migration = {
  version: 38,
  name: 'workout_list_index',
  sql: `
CREATE INDEX workout_list ON workout (
  collection, name COLLATE NOCASE, id, description, family_id, duration_seconds, load, dominant_zone, test, owner_id, source
);
`,
}
