import type { Migration } from './migration.ts'

export const goalEventHours: Migration = {
  version: 31,
  name: 'goal_event_hours',
  sql: `
ALTER TABLE goal ADD COLUMN event_hours TEXT;
`,
}
