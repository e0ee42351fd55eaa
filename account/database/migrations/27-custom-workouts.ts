import type { Migration } from './migration.ts'

export const customWorkouts: Migration = {
  version: 27,
  name: 'custom_workouts',
  sql: `
ALTER TABLE workout ADD COLUMN based_on_id TEXT;
`,
}
