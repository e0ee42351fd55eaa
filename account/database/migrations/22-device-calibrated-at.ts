import type { Migration } from './migration.ts'

export const deviceCalibratedAt: Migration = {
  version: 22,
  name: 'device_calibrated_at',
  sql: `
ALTER TABLE device ADD COLUMN calibrated_at TEXT;
`,
}
