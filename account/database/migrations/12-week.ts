import { outboxTriggers } from '../outbox-triggers.ts'
import type { Migration } from './migration.ts'

export const week: Migration = {
  version: 12,
  name: 'week',
  sql: `
CREATE TABLE week_slot (
  id TEXT PRIMARY KEY NOT NULL,
  weekday INTEGER NOT NULL,
  kind TEXT NOT NULL,
  start_earliest TEXT,
  start_latest TEXT,
  minutes INTEGER,
  eat_before TEXT,
  source TEXT NOT NULL,
  edited_at TEXT,
  learned_count INTEGER,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX week_slot_weekday ON week_slot (weekday, created_at);
${outboxTriggers('week_slot', 'week_slot')}

CREATE TABLE rule_event (
  id TEXT PRIMARY KEY NOT NULL,
  kind TEXT NOT NULL,
  weekday INTEGER,
  inputs TEXT NOT NULL,
  action TEXT NOT NULL,
  at TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX rule_event_at ON rule_event (at);
${outboxTriggers('rule_event', 'rule_event')}
`,
}
