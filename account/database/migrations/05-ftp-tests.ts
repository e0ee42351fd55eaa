import type { Migration } from './migration.ts'

export const ftpTests: Migration = {
  version: 5,
  name: 'ftp_tests',
  sql: `
ALTER TABLE workout ADD COLUMN test TEXT;
CREATE INDEX workout_test ON workout (test);
ALTER TABLE ride ADD COLUMN test TEXT;
`,
}
