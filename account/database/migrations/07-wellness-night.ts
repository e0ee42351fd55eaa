import type { Migration } from './migration.ts'

export const wellnessNight: Migration = {
  version: 7,
  name: 'wellness_night',
  sql: `
ALTER TABLE wellness_day ADD COLUMN latency_asleep_seconds INTEGER;
ALTER TABLE wellness_day ADD COLUMN latency_out_seconds INTEGER;
ALTER TABLE wellness_day ADD COLUMN snore_seconds INTEGER;
ALTER TABLE wellness_day ADD COLUMN sleep_debt_seconds INTEGER;
`,
}
