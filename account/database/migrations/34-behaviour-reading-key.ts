import type { Migration } from './migration.ts'

export const behaviourReadingKey: Migration = {
  version: 34,
  name: 'behaviour_reading_key',
  sql: `
ALTER TABLE behaviour_estimate ADD COLUMN reading_key TEXT;
`,
}
