import type { Migration } from './migration.ts'

export const init: Migration = {
  version: 1,
  name: 'init',
  sql: `
CREATE TABLE settings (
  key TEXT PRIMARY KEY NOT NULL,
  value TEXT NOT NULL,
  updated_at TEXT NOT NULL
);

CREATE TABLE device (
  id TEXT PRIMARY KEY NOT NULL,
  peripheral_id TEXT NOT NULL UNIQUE,
  name TEXT,
  model TEXT,
  manufacturer TEXT,
  firmware TEXT,
  capabilities TEXT NOT NULL DEFAULT '[]',
  roles TEXT NOT NULL DEFAULT '[]',
  last_seen_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);

CREATE TABLE workout (
  id TEXT PRIMARY KEY NOT NULL,
  source TEXT NOT NULL,
  source_key TEXT NOT NULL,
  content_hash TEXT NOT NULL,
  name TEXT NOT NULL,
  description TEXT NOT NULL DEFAULT '',
  author TEXT,
  tags TEXT NOT NULL DEFAULT '[]',
  steps TEXT NOT NULL,
  texts TEXT NOT NULL DEFAULT '[]',
  duration_seconds INTEGER NOT NULL,
  tss REAL NOT NULL,
  intensity_factor REAL NOT NULL,
  normalized_pct REAL NOT NULL,
  dominant_zone INTEGER NOT NULL,
  seconds_in_zone TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (source, source_key)
);
CREATE INDEX workout_name ON workout (name);
CREATE INDEX workout_duration ON workout (duration_seconds);
CREATE INDEX workout_zone ON workout (dominant_zone);
CREATE INDEX workout_tss ON workout (tss);

CREATE TABLE ride (
  id TEXT PRIMARY KEY NOT NULL,
  started_at TEXT NOT NULL,
  ended_at TEXT NOT NULL,
  workout_id TEXT,
  workout_name TEXT,
  scheduled_workout_id TEXT,
  ftp_watts INTEGER NOT NULL,
  planned_seconds INTEGER,
  duration_seconds INTEGER NOT NULL,
  ended_early INTEGER NOT NULL DEFAULT 0,
  power_seconds INTEGER NOT NULL,
  avg_power_watts REAL NOT NULL,
  max_power_watts REAL NOT NULL,
  normalized_power_watts REAL NOT NULL,
  intensity_factor REAL NOT NULL,
  tss REAL NOT NULL,
  kilojoules REAL NOT NULL,
  distance_km REAL NOT NULL,
  avg_heart_rate_bpm REAL,
  max_heart_rate_bpm REAL,
  avg_cadence_rpm REAL,
  seconds_in_zone TEXT NOT NULL,
  steps TEXT,
  samples TEXT NOT NULL,
  power_curve TEXT,
  np_curve TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX ride_started_at ON ride (started_at);

CREATE TABLE ride_checkpoint (
  id TEXT PRIMARY KEY NOT NULL,
  ride_id TEXT NOT NULL,
  state TEXT NOT NULL,
  progress TEXT NOT NULL,
  sample_count INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);

CREATE TABLE ride_checkpoint_samples (
  id TEXT PRIMARY KEY NOT NULL,
  first_t INTEGER NOT NULL UNIQUE,
  samples TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);

CREATE TABLE plan_category (
  id TEXT PRIMARY KEY NOT NULL,
  parent_id TEXT REFERENCES plan_category (id),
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
  category_id TEXT REFERENCES plan_category (id),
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
  tss_per_week INTEGER,
  workout_count INTEGER NOT NULL,
  running_count INTEGER NOT NULL DEFAULT 0,
  swimming_count INTEGER NOT NULL DEFAULT 0,
  cycling_seconds INTEGER NOT NULL,
  cycling_tss INTEGER NOT NULL,
  week_tss TEXT NOT NULL,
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
  cycling_tss INTEGER NOT NULL,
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
  tss INTEGER,
  intensity_factor INTEGER,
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

CREATE TABLE plan_schedule (
  id TEXT PRIMARY KEY NOT NULL,
  plan_id TEXT NOT NULL,
  plan_name TEXT NOT NULL,
  start_date TEXT NOT NULL,
  weekdays TEXT NOT NULL,
  week_count INTEGER NOT NULL,
  segments TEXT NOT NULL DEFAULT '[]',
  ended_at TEXT,
  end_date TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX plan_schedule_active ON plan_schedule (ended_at, start_date);

CREATE TABLE scheduled_workout (
  id TEXT PRIMARY KEY NOT NULL,
  schedule_id TEXT REFERENCES plan_schedule (id),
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
  tss INTEGER,
  intensity_factor INTEGER,
  distance_meters INTEGER,
  zone_id TEXT,
  workout_id TEXT,
  ride_id TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX scheduled_workout_date ON scheduled_workout (date, position);
CREATE INDEX scheduled_workout_schedule ON scheduled_workout (schedule_id, status);

CREATE TABLE calendar_break (
  id TEXT PRIMARY KEY NOT NULL,
  name TEXT NOT NULL,
  start_date TEXT NOT NULL,
  end_date TEXT NOT NULL,
  mode TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX calendar_break_start ON calendar_break (start_date);
`,
}
