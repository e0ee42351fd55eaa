import { outboxTriggers } from '../outbox-triggers.ts'
import type { Migration } from './migration.ts'

export const wellnessCorrection: Migration = {
  version: 18,
  name: 'wellness_correction',
  sql: `
CREATE TABLE wellness_correction (
  id TEXT PRIMARY KEY NOT NULL,
  provider TEXT NOT NULL,
  day TEXT NOT NULL,
  reason TEXT NOT NULL,
  note TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX wellness_correction_night ON wellness_correction (provider, day);
${outboxTriggers('wellness_correction', 'wellness_correction')}
`,
}
