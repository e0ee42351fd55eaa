import type { Migration } from './migration.ts'

export const wellness: Migration = {
  version: 6,
  name: 'wellness',
  sql: `
CREATE TABLE wellness_day (
  id TEXT PRIMARY KEY NOT NULL,
  provider TEXT NOT NULL,
  day TEXT NOT NULL,
  sleep_score REAL,
  sleep_seconds INTEGER,
  time_in_bed_seconds INTEGER,
  deep_seconds INTEGER,
  rem_seconds INTEGER,
  light_seconds INTEGER,
  awake_seconds INTEGER,
  hrv_ms REAL,
  resting_heart_rate REAL,
  respiratory_rate REAL,
  readiness_score REAL,
  bed_temp_c REAL,
  room_temp_c REAL,
  toss_and_turns INTEGER,
  sleep_start TEXT,
  sleep_end TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (provider, day)
);
`,
}
