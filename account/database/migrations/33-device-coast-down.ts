import type { Migration } from './migration.ts'

export const deviceCoastDown: Migration = {
  version: 33,
  name: 'device_coast_down',
  sql: `
ALTER TABLE device ADD COLUMN coast_down_ms INTEGER;
ALTER TABLE device ADD COLUMN previous_coast_down_ms INTEGER;
`,
}
