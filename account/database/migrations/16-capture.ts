import { outboxTrigger, outboxTriggerSql, outboxTriggers } from '../outbox-triggers.ts'
import type { Migration } from './migration.ts'

/** Heartbeats travel with their ride. */
const queueRide = outboxTriggerSql('ride', 'NEW.ride_id', 'upsert')

export const capture: Migration = {
  version: 16,
  name: 'capture',
  sql: `
ALTER TABLE ride ADD COLUMN devices TEXT;
ALTER TABLE ride ADD COLUMN response TEXT;

CREATE TABLE ride_rr (
  id TEXT PRIMARY KEY NOT NULL,
  ride_id TEXT NOT NULL UNIQUE REFERENCES ride (id) ON DELETE CASCADE,
  verdict TEXT,
  settled_seconds REAL,
  intervals TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
${outboxTrigger('ride_rr', 'insert', queueRide)}
${outboxTrigger('ride_rr', 'update', queueRide)}

CREATE TABLE anchor (
  id TEXT PRIMARY KEY NOT NULL,
  kind TEXT NOT NULL,
  value REAL NOT NULL,
  low REAL,
  high REAL,
  state TEXT NOT NULL,
  source TEXT NOT NULL,
  method TEXT,
  ride_id TEXT,
  derived_from TEXT,
  evidence_count INTEGER,
  measured_at TEXT NOT NULL,
  tightened_by TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX anchor_kind ON anchor (kind, measured_at);
${outboxTriggers('anchor', 'anchor')}

CREATE TABLE goal (
  id TEXT PRIMARY KEY NOT NULL,
  kind TEXT NOT NULL,
  name TEXT,
  event_kind TEXT,
  metric TEXT,
  target_durations TEXT NOT NULL,
  target_value REAL,
  date TEXT,
  priority TEXT NOT NULL,
  end_condition TEXT NOT NULL,
  end_weeks INTEGER,
  backstop_date TEXT,
  schedule_id TEXT,
  result TEXT,
  ended_at TEXT,
  ended_by TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX goal_date ON goal (date);
${outboxTriggers('goal', 'goal')}
`,
}
