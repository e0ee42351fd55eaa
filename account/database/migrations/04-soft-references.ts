import { outboxTriggers } from '../outbox-triggers.ts'
import type { Migration } from './migration.ts'

const scheduledWorkoutColumns = `id, schedule_id, plan_id, plan_item_id, week_number, slot, date, position,
  status, activity, name, description, duration_seconds, load, effort, distance_meters, zone_id, workout_id,
  ride_id, created_at, updated_at`

export const softReferences: Migration = {
  version: 4,
  name: 'soft-references',
  sql: `
DROP TABLE plan_item;
DROP TABLE plan_week;
DROP TABLE plan;
DROP TABLE plan_category;
DELETE FROM sync_state WHERE key = 'catalog.cursor';

CREATE TABLE plan_category (
  id TEXT PRIMARY KEY NOT NULL,
  parent_id TEXT,
  phase TEXT NOT NULL,
  name TEXT NOT NULL,
  description TEXT NOT NULL DEFAULT '',
  sort_order INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX plan_category_phase ON plan_category (phase, sort_order);

CREATE TABLE plan (
  id TEXT PRIMARY KEY NOT NULL,
  source TEXT NOT NULL,
  content_hash TEXT NOT NULL,
  category_id TEXT,
  category_path TEXT NOT NULL,
  phase TEXT NOT NULL,
  name TEXT NOT NULL,
  short_name TEXT,
  volume TEXT,
  description TEXT NOT NULL DEFAULT '',
  discipline TEXT NOT NULL,
  is_polarized INTEGER NOT NULL DEFAULT 0,
  is_masters INTEGER NOT NULL DEFAULT 0,
  week_count INTEGER NOT NULL,
  hours_per_week REAL,
  load_per_week INTEGER,
  workout_count INTEGER NOT NULL,
  running_count INTEGER NOT NULL DEFAULT 0,
  swimming_count INTEGER NOT NULL DEFAULT 0,
  cycling_seconds INTEGER NOT NULL,
  cycling_load INTEGER NOT NULL,
  week_load TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX plan_category_idx ON plan (category_id);
CREATE INDEX plan_phase_idx ON plan (phase, name);

CREATE TABLE plan_week (
  id TEXT PRIMARY KEY NOT NULL,
  plan_id TEXT NOT NULL REFERENCES plan (id),
  number INTEGER NOT NULL,
  name TEXT NOT NULL,
  is_recovery INTEGER NOT NULL DEFAULT 0,
  description TEXT NOT NULL DEFAULT '',
  tips TEXT NOT NULL DEFAULT '',
  cycling_seconds INTEGER NOT NULL,
  cycling_load INTEGER NOT NULL,
  item_count INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (plan_id, number)
);

CREATE TABLE plan_item (
  id TEXT PRIMARY KEY NOT NULL,
  plan_id TEXT NOT NULL REFERENCES plan (id),
  week_id TEXT NOT NULL REFERENCES plan_week (id),
  day INTEGER NOT NULL,
  position INTEGER NOT NULL,
  kind TEXT NOT NULL,
  open_type TEXT NOT NULL DEFAULT 'none',
  activity TEXT NOT NULL,
  name TEXT NOT NULL,
  description TEXT NOT NULL DEFAULT '',
  duration_seconds INTEGER,
  load INTEGER,
  effort INTEGER,
  distance_meters INTEGER,
  is_outside INTEGER NOT NULL DEFAULT 0,
  workout_id TEXT,
  zone_id TEXT,
  profile_id TEXT,
  progression_level REAL,
  recipe TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX plan_item_week_idx ON plan_item (week_id, day, position);
CREATE INDEX plan_item_plan_idx ON plan_item (plan_id);
CREATE INDEX plan_item_workout_idx ON plan_item (workout_id);

CREATE TABLE scheduled_workout_next (
  id TEXT PRIMARY KEY NOT NULL,
  schedule_id TEXT,
  plan_id TEXT,
  plan_item_id TEXT,
  week_number INTEGER,
  slot INTEGER,
  date TEXT NOT NULL,
  position INTEGER NOT NULL DEFAULT 0,
  status TEXT NOT NULL DEFAULT 'planned',
  activity TEXT NOT NULL,
  name TEXT NOT NULL,
  description TEXT NOT NULL DEFAULT '',
  duration_seconds INTEGER,
  load INTEGER,
  effort INTEGER,
  distance_meters INTEGER,
  zone_id TEXT,
  workout_id TEXT,
  ride_id TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
INSERT INTO scheduled_workout_next (${scheduledWorkoutColumns})
  SELECT ${scheduledWorkoutColumns} FROM scheduled_workout;
DROP TABLE scheduled_workout;
ALTER TABLE scheduled_workout_next RENAME TO scheduled_workout;
CREATE INDEX scheduled_workout_date ON scheduled_workout (date, position);
CREATE INDEX scheduled_workout_schedule ON scheduled_workout (schedule_id, status);
${outboxTriggers('scheduled_workout', 'scheduled_workout')}
`,
}
