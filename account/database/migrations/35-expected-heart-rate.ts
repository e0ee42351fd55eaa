import { outboxTriggers } from '../outbox-triggers.ts'
import type { Migration } from './migration.ts'

export const expectedHeartRate: Migration = {
  version: 35,
  name: 'expected_heart_rate',
  sql: `
ALTER TABLE ride ADD COLUMN heart TEXT;

CREATE TABLE model_fit (
  id TEXT PRIMARY KEY NOT NULL,
  kind TEXT NOT NULL,
  method TEXT NOT NULL,
  params TEXT NOT NULL,
  window_from TEXT NOT NULL,
  window_to TEXT NOT NULL,
  fitted_at TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX model_fit_kind ON model_fit (kind, window_to);
${outboxTriggers('model_fit', 'model_fit')}
`,
}
