import type { Migration } from './migration.ts'

export const folderArrivalReason: Migration = {
  version: 44,
  name: 'folder_arrival_reason',
  sql: `
ALTER TABLE folder_arrival ADD COLUMN reason TEXT;
`,
}
