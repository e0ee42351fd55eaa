import { outboxTriggers } from '../outbox-triggers.ts'
import type { Migration } from './migration.ts'

export const planBends: Migration = {
  version: 32,
  name: 'plan_bends',
  sql: `
CREATE TABLE plan_change (
  id TEXT PRIMARY KEY NOT NULL,
  kind TEXT NOT NULL,
  how TEXT NOT NULL,
  group_id TEXT,
  rule TEXT NOT NULL,
  reason TEXT NOT NULL,
  scheduled_id TEXT,
  date TEXT NOT NULL,
  before TEXT NOT NULL,
  after TEXT NOT NULL,
  ftp_before INTEGER,
  ftp_after INTEGER,
  answered_at TEXT,
  made_at TEXT NOT NULL,
  seen_at TEXT,
  undone_at TEXT,
  undo_how TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX plan_change_date ON plan_change (date);
CREATE INDEX plan_change_group ON plan_change (group_id);
CREATE INDEX plan_change_scheduled ON plan_change (scheduled_id);
${outboxTriggers('plan_change', 'plan_change')}

CREATE TABLE standing_yes (
  id TEXT PRIMARY KEY NOT NULL,
  kind TEXT NOT NULL,
  is_on INTEGER NOT NULL,
  set_at TEXT NOT NULL,
  set_from TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX standing_yes_kind ON standing_yes (kind);
${outboxTriggers('standing_yes', 'standing_yes')}
`,
}
