import { outboxTrigger, outboxTriggerSql, outboxTriggers } from '../outbox-triggers.ts'
import type { Migration } from './migration.ts'

/** All settings of the rider travel as one record, named by the user. */
const queueAthlete = outboxTriggerSql(
  'athlete',
  "(SELECT value FROM sync_state WHERE key = 'userId')",
  'upsert',
)
const isAthleteKey = "NEW.key GLOB 'athlete.*'"

export const sync: Migration = {
  version: 3,
  name: 'sync',
  sql: `
CREATE TABLE sync_state (
  key TEXT PRIMARY KEY NOT NULL,
  value TEXT NOT NULL,
  updated_at TEXT NOT NULL
);

CREATE TABLE sync_outbox (
  id TEXT PRIMARY KEY NOT NULL,
  entity TEXT NOT NULL,
  row_id TEXT NOT NULL,
  op TEXT NOT NULL,
  attempts INTEGER NOT NULL DEFAULT 0,
  last_error TEXT,
  queued_at TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (entity, row_id)
);
CREATE INDEX sync_outbox_queued ON sync_outbox (queued_at);

CREATE TABLE ride_export (
  id TEXT PRIMARY KEY NOT NULL,
  ride_id TEXT NOT NULL,
  provider TEXT NOT NULL,
  status TEXT NOT NULL,
  provider_activity_id TEXT,
  last_error TEXT,
  attempts INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (ride_id, provider)
);

ALTER TABLE workout ADD COLUMN owner_id TEXT;
ALTER TABLE ride ADD COLUMN samples_fetched INTEGER NOT NULL DEFAULT 1;

${outboxTriggers('ride', 'ride')}
${outboxTriggers('plan_schedule', 'plan_schedule')}
${outboxTriggers('scheduled_workout', 'scheduled_workout')}
${outboxTriggers('calendar_break', 'calendar_break')}
${outboxTriggers('workout', 'workout', 'NEW.owner_id IS NOT NULL')}
${outboxTrigger('settings', 'insert', queueAthlete, isAthleteKey)}
${outboxTrigger('settings', 'update', queueAthlete, isAthleteKey)}
`,
}
